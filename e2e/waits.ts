import { expect, type Page, type Request } from '@playwright/test';

/**
 * Waits until nothing that moves on the page has still to arrive. Brings no listeners along, as a wait by Playwright's
 * own means does.
 */
export function atRest(page: Page): Promise<void> {
  return page.evaluate(async () => {
    const isOnItsWay = ({ playState, effect }: Animation) =>
      playState === 'running' && effect?.getComputedTiming().endTime !== Number.POSITIVE_INFINITY;
    do await new Promise(requestAnimationFrame);
    while (document.getAnimations().some(isOnItsWay));
  });
}

/** Lets whatever comes or goes on the page hardly move, as on a slow phone. The returned function ends that. */
export async function slowMotion(page: Page): Promise<() => Promise<unknown>> {
  const device = await page.context().newCDPSession(page);
  await device.send('Animation.enable');
  await device.send('Animation.setPlaybackRate', { playbackRate: 0.001 });
  return () => device.send('Animation.setPlaybackRate', { playbackRate: 1 });
}

/** Lets the page paint so many frames, however long it takes for one. */
export function frames(page: Page, count: number): Promise<void> {
  return page.evaluate(async (count) => {
    for (let frame = 0; frame < count; frame++) await new Promise(requestAnimationFrame);
  }, count);
}

/**
 * Keeps the requests to an address from leaving the device. The returned function lets them go, also those that come
 * later, and waits for the answers.
 */
export async function holdBack(page: Page, url: string): Promise<() => Promise<void>> {
  const held: Request[] = [];
  let letGo = (): void => {};
  const isFree = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  await page.route(url, async (route) => {
    held.push(route.request());
    await isFree;
    // Nobody may wait for it any more.
    await route.continue().catch(() => {});
  });
  return async () => {
    letGo();
    await Promise.all(held.map(async (request) => (await request.response())?.finished()));
  };
}

/** Waits until one of the device's databases holds a text, so that it outlives the page. */
export async function expectStored(page: Page, database: string, text: string): Promise<void> {
  await expect
    .poll(() =>
      page.evaluate(
        async ([database, text]) => {
          const root = await navigator.storage.getDirectory();
          const pool = await (await root.getDirectoryHandle('.opfs-sahpool')).getDirectoryHandle('.opaque');
          for await (const handle of pool.values() as AsyncIterable<FileSystemFileHandle>) {
            // Each begins with its name. What is new stands in the log beside the file.
            const content = await (await handle.getFile()).text().catch(() => '');
            if (content.startsWith(`/${database}`) && content.includes(text!)) return true;
          }
          return false;
        },
        [database, text],
      ),
    )
    .toBe(true);
}
