import type { Page } from '@playwright/test';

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

/** How long tasks over 50 ms held the page up while `work` ran, and the longest of them. */
export async function blockedDuring(
  page: Page,
  work: () => Promise<void>,
): Promise<{ sumMs: number; longestMs: number }> {
  await page.evaluate(() => {
    const seen: number[] = [];
    const observer = new PerformanceObserver((list) =>
      seen.push(...list.getEntries().map((entry) => entry.duration)),
    );
    observer.observe({ type: 'longtask' });
    Object.assign(window, { longTasks: { seen, observer } });
  });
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
