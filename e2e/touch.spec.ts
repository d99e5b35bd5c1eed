/*
 * Checks scrolling and dragging with raw touches, above all that the browser scrolls without
 * waiting for scripts. The `phone` fixture signs in on one page and hands the test a second one
 * that shares the session. `Phone` finds texts by their position on screen and moves a `Finger`
 * there. Its `drag` also reports whether any move could still have been cancelled by a script,
 * which is how waiting shows.
 */
import type { Page } from '@playwright/test';
import { test as base, expect, type LocalService, signIn } from './app';
import { Finger, type Spot } from './Finger';
import { atRest, frames } from './waits';

/**
 * What a finger does on a page that no locator has touched: the first one that does brings listeners of its own, which
 * make the browser wait for the scripts wherever it scrolls.
 */
const test = base.extend<{ phone: Phone }>({
  // Signing in uses locators, so it happens on a page of its own; the new page of the same context
  // is signed in through the shared storage.
  phone: async ({ page, service }, use) => {
    await signIn(page, service);
    const untouched = await page.context().newPage();
    await untouched.addInitScript(() => {
      const waited: boolean[] = [];
      Object.assign(window, { waited });
      // A move that can be cancelled is one the browser holds back until the scripts have
      // answered. The listener is passive so that it does not cause the very waiting it records.
      addEventListener('touchmove', (event) => waited.push(event.cancelable), {
        capture: true,
        passive: true,
      });
    });
    await use(new Phone(untouched, service));
  },
});

class Phone {
  readonly finger: Finger;

  constructor(
    readonly page: Page,
    private readonly service: LocalService,
  ) {
    this.finger = new Finger(page);
  }

  async open(): Promise<void> {
    await this.page.goto(this.service.url);
    await this.sees('通讯录');
  }

  /** Polls for a text that is within sight. */
  async sees(text: string, isThere = true): Promise<void> {
    // With `isThere` false it waits for the text to leave the view instead.
    await expect.poll(async () => (await this.find(text)) !== null, { message: text }).toBe(isThere);
  }

  async tap(text: string): Promise<void> {
    await this.sees(text);
    // The position is read anew after the wait, as the text may have moved since it was first
    // seen.
    await this.finger.tap((await this.find(text))!);
  }

  /** Holds a finger until a text appears, and slides to it. */
  async holdAndSlide(from: Spot, text: string): Promise<void> {
    await this.finger.down(from);
    await this.sees(text);
    // What has just appeared may still be moving; its position counts once it stands still.
    await atRest(this.page);
    await this.finger.slide(from, (await this.find(text))!);
    await this.finger.lift();
  }

  /** Moves a finger over the screen. Tells whether the browser waited for the scripts. */
  async drag(from: Spot, to: Spot): Promise<boolean> {
    await atRest(this.page);
    // Empties the array in place. The listener holds on to this same array, so a new one put on
    // `window` would stay empty.
    await this.page.evaluate(() => (window as never as { waited: boolean[] }).waited.splice(0));
    await this.finger.drag(from, to);
    const waited = await this.page.evaluate(() => (window as never as { waited: boolean[] }).waited);
    // Without a single recorded move, the answer below would be false and pass for free scrolling.
    expect(waited.length).toBeGreaterThan(0);
    return waited.some(Boolean);
  }

  async find(text: string): Promise<Spot | null> {
    return this.page.evaluate((wanted) => {
      const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
      while (texts.nextNode()) {
        // The text has to lie within one text node; words spread over several elements are not
        // found.
        if (!texts.currentNode.textContent!.includes(wanted)) continue;
        const element = texts.currentNode.parentElement!;
        const { left, top, width, height } = element.getBoundingClientRect();
        const [x, y] = [left + width / 2, top + height / 2];
        // What counts is the centre of the element around the text. The top 50 pixels are left
        // out, so a text up there is not within sight.
        const isInSight = x > 0 && x < innerWidth && y > 50 && y < innerHeight;
        if (isInSight && element.checkVisibility({ visibilityProperty: true })) return [x, y] as const;
      }
      return null;
    }, text);
  }

  feedTop(): Promise<number> {
    return this.page.evaluate(() => document.querySelector('[data-testid=moments]')!.scrollTop);
  }
}

test('a chat scrolls without waiting for the scripts, and a finger from its edge drags it away', async ({
  phone,
}) => {
  await phone.open();
  await phone.tap('陈屿');
  // This chat is listed on the home, so its going out of sight tells that the opened chat has
  // taken over the screen. Its return below tells that the drag has closed it.
  await phone.sees('产品设计部', false);
  expect(await phone.drag([200, 300], [200, 600])).toBe(false);
  await phone.drag([5, 400], [340, 405]);
  await phone.sees('产品设计部');
});

test('a flick towards older messages ends where it would without them', async ({ phone, service }) => {
  await service.control('fill', { conversation_id: 'p_1_2', count: 300 });
  await phone.open();
  await phone.tap('陈屿');
  await phone.sees('产品设计部', false);
  const list = () =>
    phone.page.evaluate(() => {
      const area = document.querySelector('[data-testid=messages]')!;
      // `scrollTop` is 0 at the newest message and falls below zero towards older ones; negated,
      // it gives the distance from the newest.
      return { gap: -area.scrollTop, rows: area.querySelectorAll('[data-message]').length };
    });
  await expect.poll(async () => (await list()).rows).toBeGreaterThanOrEqual(30);
  await atRest(phone.page);
  // Counted before the flick, so that a higher number afterwards proves that older messages were
  // loaded during the movement.
  const { rows } = await list();
  await phone.finger.flick([200, 250], [200, 550]);
  await expect.poll(async () => (await list()).rows).toBeGreaterThan(rows);
  // A list that had run on would have gone by the height of a whole page, and then on to the next.
  await frames(phone.page, 30);
  const { gap } = await list();
  // The finger itself covers 300 pixels, so anything beyond that is the run after it lifts. The
  // upper bound catches a list that jumped along with the added rows.
  expect(gap).toBeGreaterThan(300);
  expect(gap).toBeLessThan(1800);
});

test('the moments can be pulled at their top alone, and stand still while a comment is held', async ({
  phone,
}) => {
  await phone.open();
  await phone.tap('发现');
  // The wait begins before the pull that sets off the request.
  const refresh = phone.page.waitForRequest(/moment\/feed/);
  await phone.drag([200, 300], [200, 700]);
  await refresh;

  const comment = '窗台上那位是店长吗';
  // This drag leaves the top, where a pull may still refresh and scripts may have a say, so its
  // result is not checked. Every further one must be free of them.
  await phone.drag([200, 600], [200, 400]);
  while (!(await phone.find(comment))) expect(await phone.drag([200, 600], [200, 300])).toBe(false);
  await frames(phone.page, 10);
  const spot = (await phone.find(comment))!;
  // Noted before the finger goes down: the slide to the reaction crosses the feed, which must not
  // scroll along.
  const top = await phone.feedTop();
  const reaction = phone.page.waitForRequest(/comment\/react/);
  await phone.holdAndSlide(spot, '🔥');
  expect((await reaction).postDataJSON()).toMatchObject({ emoji: '🔥' });
  expect(await phone.feedTop()).toBe(top);
});
