import { gzipSync } from 'node:zlib';
import type { Locator, Page, Response } from '@playwright/test';

/** Slows the page's processor down to that of a modest phone. */
export async function throttle(page: Page, rate = 4): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate });
}

export async function medianOf(times: number, measure: () => Promise<number>): Promise<number> {
  const values: number[] = [];
  for (let run = 0; run < times; run++) values.push(await measure());
  return values.sort((a, b) => a - b)[Math.floor(times / 2)] ?? Number.NaN;
}

export function report(what: string, value: number, limit: number, unit = 'ms'): void {
  console.log(
    `${value <= limit ? '  ok ' : 'SLOW '} ${what}: ${Math.round(value)} ${unit} (at most ${limit})`,
  );
}

/**
 * Says how each measure stands to its limit. What takes too long is measured again, up to three times, and the best
 * counts: whatever else the machine has to do can only add to a time. A slower app is slow each time.
 */
export async function check(
  limitsMs: Record<string, number>,
  measure: () => Promise<number | number[]>,
): Promise<void> {
  const limits = Object.entries(limitsMs);
  const tries: number[][] = [];
  const bestOf = (line: number) => Math.min(...tries.map((values) => values[line]!));
  do tries.push([await measure()].flat());
  while (tries.length < 3 && limits.some(([, limit], line) => bestOf(line) > limit));
  for (const [line, [what, limit]] of limits.entries()) {
    report(what, bestOf(line), limit);
    if (tries.length > 1)
      console.log(`     (tries: ${tries.map((values) => Math.round(values[line]!)).join(', ')})`);
  }
}

/** Milliseconds from the start of the loading until an element is painted. */
export function paintedAfterStart(page: Page, selector: string): Promise<number> {
  return page.evaluate(
    (wanted) =>
      new Promise<number>((resolve) => {
        const look = () =>
          document.querySelector(wanted)
            ? requestAnimationFrame(() => resolve(performance.now()))
            : requestAnimationFrame(look);
        look();
      }),
    selector,
  );
}

/** How long tasks over 50 ms held the page up while `work` ran, or since the page's start, and the longest of them. */
export async function blockedDuring(
  page: Page,
  work: () => Promise<void>,
  { sinceStart = false } = {},
): Promise<{ sumMs: number; longestMs: number }> {
  await page.evaluate((buffered) => {
    const seen: number[] = [];
    const observer = new PerformanceObserver((list) =>
      seen.push(...list.getEntries().map((entry) => entry.duration)),
    );
    observer.observe({ type: 'longtask', buffered });
    Object.assign(window, { longTasks: { seen, observer } });
  }, sinceStart);
  await work();
  return page.evaluate(async () => {
    await new Promise((resolve) => setTimeout(resolve, 300));
    const { seen, observer } = (
      window as never as { longTasks: { seen: number[]; observer: PerformanceObserver } }
    ).longTasks;
    observer.disconnect();
    return { sumMs: seen.reduce((sum, ms) => sum + ms, 0), longestMs: Math.max(0, ...seen) };
  });
}

/** Milliseconds from a tap until what it opens is painted. */
export async function paintedAfterTap(tapped: Locator, selector: string): Promise<number> {
  return tapped.evaluate(
    (element, wanted) =>
      new Promise<number>((resolve) => {
        const tappedAt = performance.now();
        const observer = new MutationObserver(() => {
          if (!document.querySelector(wanted)) return;
          observer.disconnect();
          requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - tappedAt)));
        });
        observer.observe(document.body, { childList: true, subtree: true });
        (element as HTMLElement).click();
      }),
    selector,
  );
}

/** The usual milliseconds from a tap until the page it opens shows an element. Goes back after each try. */
export function usualOpening(page: Page, tapped: Locator, selector: string): Promise<number> {
  return medianOf(5, async () => {
    const ms = await paintedAfterTap(tapped, selector);
    await page.waitForTimeout(1000);
    await page.goBack();
    await page.locator(selector).first().waitFor({ state: 'detached' });
    await page.waitForTimeout(500);
    return ms;
  });
}

/**
 * The gzip size in kB of the scripts that are fetched while `work` runs. Workers load beside the page and hold nothing
 * up, so they don't count.
 */
export async function scriptsFetchedDuring(page: Page, work: () => Promise<void>): Promise<number> {
  const sizes: Promise<number>[] = [];
  const add = (response: Response) => {
    if (response.request().resourceType() === 'script' && !/worker/i.test(response.url()))
      sizes.push(response.body().then((body) => gzipSync(body).length));
  };
  page.on('response', add);
  await work();
  page.off('response', add);
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0) / 1000;
}

/** The longest time between two frames while `work` runs. */
export async function longestFrameDuring(page: Page, work: () => Promise<void>): Promise<number> {
  await page.evaluate(() => {
    const frames = { longestMs: 0, last: performance.now(), isRunning: true };
    const look = (now: number) => {
      frames.longestMs = Math.max(frames.longestMs, now - frames.last);
      frames.last = now;
      if (frames.isRunning) requestAnimationFrame(look);
    };
    requestAnimationFrame((now) => {
      frames.last = now;
      requestAnimationFrame(look);
    });
    Object.assign(window, { frames });
  });
  await work();
  return page.evaluate(() => {
    const { frames } = window as never as { frames: { longestMs: number; isRunning: boolean } };
    frames.isRunning = false;
    // Three frames at once may be 50.1 ms.
    return Math.round(frames.longestMs);
  });
}

/**
 * The longest that the picture on the screen stood still while a finger scrolled it, as the browser itself tells for
 * each frame. It scrolls without the page's scripts, so their frames say nothing about it. Use no locator on the page
 * after its last loading: locators bring listeners that make scrolling wait for the scripts.
 */
export async function longestStopDuring(page: Page, work: () => Promise<void>): Promise<number> {
  const browser = page.context().browser()!;
  await browser.startTracing(page, {
    categories: ['cc', 'benchmark', 'disabled-by-default-devtools.timeline.frame'],
  });
  await work();
  const trace = JSON.parse((await browser.stopTracing()).toString()) as { traceEvents: TraceEvent[] };
  const frames = trace.traceEvents
    .filter(({ name, ph }) => name === 'PipelineReporter' && ph === 'b')
    .sort((a, b) => a.ts - b.ts)
    .map(({ ts, args }) => ({ atMs: ts / 1000, ...args.frame_reporter! }));
  if (!frames.some(({ scroll_state }) => scroll_state !== 'SCROLL_NONE')) throw new Error('nothing scrolled');
  let longestMs = 1000 / 60;
  let shownMs = frames[0]!.atMs;
  let isLate = false;
  for (const { atMs, state, scroll_state } of frames) {
    if (state === 'STATE_DROPPED') isLate ||= scroll_state !== 'SCROLL_NONE';
    else {
      if (isLate) longestMs = Math.max(longestMs, atMs - shownMs);
      isLate = false;
      shownMs = atMs;
    }
  }
  return longestMs;
}

interface TraceEvent {
  name: string;
  ph: string;
  /** Microseconds. */
  ts: number;
  args: { frame_reporter?: { state: string; scroll_state: string } };
}

/** Flicks with a finger, again and again; the content goes up or down. */
export async function flick(page: Page, times: number, direction: 'up' | 'down'): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const { width, height } = page.viewportSize()!;
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', share = 0) => {
    const y = height * (direction === 'up' ? 0.75 - share / 2 : 0.25 + share / 2);
    const touchPoints = type === 'touchEnd' ? [] : [{ x: width / 2, y }];
    return session.send('Input.dispatchTouchEvent', { type, touchPoints });
  };
  for (let time = 0; time < times; time++) {
    await touch('touchStart');
    for (let share = 0.1; share <= 1; share += 0.1) {
      await touch('touchMove', share);
      await page.waitForTimeout(8);
    }
    await touch('touchEnd');
    await page.waitForTimeout(300);
  }
}

/** Scrolls the open chat up until it has nothing older to show. */
export async function loadWholeChat(page: Page): Promise<void> {
  const rows = page.locator('[data-message]');
  for (let last = 0, count = 1; count > last; ) {
    last = count;
    await page.getByTestId('messages').evaluate((element) => {
      element.scrollTop = -element.scrollHeight;
    });
    await page.waitForTimeout(500);
    count = await rows.count();
  }
}
