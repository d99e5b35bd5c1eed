/*
 * Plays a reader who picks habits at random while a friend writes into the same chat, and checks
 * that new messages are announced and that rows being read stay in place. One seeded generator
 * makes the choices, so the order of calls to it is part of a run. A script inside the page
 * remembers which last messages were seen, and look reads that memory together with the positions
 * of the rows. The test compares two looks, each taken after the list has come to rest or while
 * the finger holds it.
 */
import type { Page } from '@playwright/test';
import { WebSocket } from 'ws';
import { expect, signIn, test } from './app';
import { Finger, type Spot } from './Finger';
import { frames } from './waits';

/** The same number makes the same reader, who does the same things at other moments. */
const seed = Number(process.env.READER_SEED ?? 1);
const stepCount = Number(process.env.READER_STEPS ?? 40);

/** Gives a whole number from 0 to below a limit. */
function randomOf(seed: number): (limit: number) => number {
  let state = seed;
  return (limit) => {
    // Math.imul keeps the low 32 bits and the shift makes them unsigned, so the quotient below
    // stays under 1 and the limit itself is not reached. Seed 1 gives 1015568748 first, about
    // 0.236 of the range, which is 9 for a limit of 40.
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return Math.floor((state / 2 ** 32) * limit);
  };
}

/** Notes which messages have been on the screen down to their lower edges. */
const keepSight = () => {
  const seen = new Set<string | undefined>();
  // The set lies on window because look runs later in a separate evaluate call and shares no other
  // scope with this script. A reload starts it empty.
  Object.assign(window, { seen });
  const look = () => {
    const area = document.querySelector('[data-testid=messages]');
    const last = [...(area?.querySelectorAll<HTMLElement>('[data-message]') ?? [])].at(-1);
    // One pixel of slack allows for fractions in the layout.
    if (area && last && last.getBoundingClientRect().bottom <= area.getBoundingClientRect().bottom + 1)
      seen.add(last.dataset.message);
    // Looking once a frame also catches a message that was in view only between two steps of the
    // test.
    requestAnimationFrame(look);
  };
  look();
};

/** How the list lies. */
const look = (page: Page) =>
  page.evaluate(() => {
    const area = document.querySelector('[data-testid=messages]')!;
    const { top, bottom } = area.getBoundingClientRect();
    const rows = [...area.querySelectorAll<HTMLElement>('[data-message]')];
    const boxes = rows.map((row) => [row.dataset.message, row.getBoundingClientRect()] as const);
    const quotes = [...area.querySelectorAll('[data-message] button[class*=quote]')];
    // Rows in the top 40 px or touching the lower edge don't count, and a row taller than the area
    // can't, so movedPx compares only rows that were wholly in view.
    const isInSight = (box: DOMRect) => box.top > top + 40 && box.bottom < bottom;
    // The text must match as a whole, and the button must begin lower than 80 px above the list's
    // end, so the same words higher up are no pill.
    const hasPill = [...document.querySelectorAll('[data-testid=chat] button')].some(
      (button) =>
        /^(回底部|\d+\+?条新消息)$/.test(button.textContent) &&
        button.getBoundingClientRect().top > bottom - 80,
    );
    const { seen } = window as never as { seen: Set<string | undefined> };
    return {
      gap: -area.scrollTop,
      hasPill,
      /** The newest message was on the screen, or something says that it isn't. */
      isTold: hasPill || seen.has(rows.at(-1)?.dataset.message),
      tops: Object.fromEntries(boxes.map(([id, box]) => [id, box.top])) as Record<string, number>,
      inSight: boxes.filter(([, box]) => isInSight(box)).map(([id]) => id),
      quotes: quotes
        .map((quote) => quote.getBoundingClientRect())
        .filter(isInSight)
        .map((box) => [box.x + box.width / 2, box.y + box.height / 2] as const),
    };
  });
type Look = Awaited<ReturnType<typeof look>>;

/** How far the messages that were on the screen have moved. */
const movedPx = (before: Look, after: Look): number =>
  Math.max(0, ...before.inSight.map((id) => Math.abs(before.tops[id!]! - after.tops[id!]!)));

/** Waits until the list has stood still for so long that it won't move by itself any more. */
const standsStill = (page: Page) =>
  page.evaluate(async () => {
    // NaN equals nothing, so the first frame counts as a change.
    let last = Number.NaN;
    for (let still = 0; still < 20; still++) {
      await new Promise(requestAnimationFrame);
      const { scrollTop } = document.querySelector('[data-testid=messages]')!;
      // The loop's own step turns this 0 into 1, so the wait ends after 20 frames in a row with
      // one position, the frame of the last change included.
      if (scrollTop !== last) still = 0;
      last = scrollTop;
    }
  });

test('whatever somebody does in a chat, they hear of new messages, and nothing moves under their eyes', async ({
  page,
  service,
}) => {
  // Forty steps give 120 + 600 = 720 seconds.
  test.setTimeout(120_000 + stepCount * 15_000);
  const below = randomOf(seed);
  const token = await service.tokenOf('demo2');
  const friend = new WebSocket(`${service.url.replace('http', 'ws')}/ws?token=${token}&client=6`);
  const sent: { msg_id: string; text: string }[] = [];
  const write = async () => {
    // One message in three, on average, gets 40 times 5 more characters, so that rows differ much
    // in height.
    const text = `第${sent.length}句${below(3) ? '' : '，说来话长'.repeat(40)}`;
    // Half of the picks come from the last 4 messages and half from the last 40. An index before
    // the first message gives undefined, and then nothing is quoted.
    const original = sent.at(-1 - below(below(2) ? 4 : 40));
    const quote = below(2) ? original && { ...original, text: original.text.slice(0, 6) } : undefined;
    const message = { to_uid: 1, msg_type: 'text', content: { text, ...(quote && { quote }) } };
    const { msg_id } = (await service.call(token, '/api/im/chat/send', message)) as { msg_id: string };
    // The message is noted only once the service has answered, so hears has a real id to look for.
    sent.push({ msg_id, text });
  };
  const done: string[] = [];
  const story = (what: string) => `${what} (seed ${seed}, step ${done.length}: ${done.slice(-6).join(', ')})`;
  /** What the friend wrote last is in the list, or the list says that it ends before that. */
  const hears = async () => {
    const last = page.locator(`[data-message="${sent.at(-1)!.msg_id}"]`);
    const pill = page.getByRole('button', { name: '回底部' });
    // Both may be there at once, and first keeps the locator from failing on two matches.
    await expect(last.or(pill).first(), story('hears')).toBeAttached();
    await standsStill(page);
    return look(page);
  };

  const finger = new Finger(page);
  const middle: Spot = [200, 400];
  const drag = async (px: number, isFlick = false) => {
    const [x, y] = middle;
    await finger.down(middle);
    await finger.slide(middle, [x, y + px]);
    await frames(page, 6);
    const before = await look(page);
    if (below(3) === 0) {
      await write();
      const after = await hears();
      // At the newest end a new message may push the rows up, so stillness is demanded only when
      // the reader has scrolled away from it.
      if (before.gap > 1) expect(movedPx(before, after), story('moved under the finger')).toBeLessThan(3);
    }
    if (below(4) === 0) {
      // The row goes from under the finger that began there.
      const msg_id = await page.evaluate(
        ([x, y]) => document.elementFromPoint(x, y)?.closest<HTMLElement>('[data-message]')?.dataset.message,
        [x, y + px] as const,
      );
      friend.send(JSON.stringify({ type: 'chat.recall', data: { msg_id } }));
      await frames(page, 6);
    }
    // The sign carries the flick 60 px further the way the drag went.
    if (isFlick) await finger.slide([x, y + px], [x, y + px + Math.sign(px) * 60]);
    await finger.lift(isFlick ? 8 : 120);
  };
  const eitherWay = (px: number) => (below(2) ? px : -px);
  const openChat = async () => {
    await page.getByTestId('home').getByText('陈屿').first().click();
    await page.locator('[data-message]').first().waitFor();
  };
  // A habit is picked by its place here, so adding or reordering one changes what a given seed
  // does.
  const habits = {
    nudge: () => drag(eitherWay(25 + below(40))),
    drag: () => drag(eitherWay(100 + below(250))),
    flick: () => drag(eitherWay(100 + below(200)), true),
    async quote() {
      const { quotes } = await look(page);
      if (quotes.length > 0) await finger.tap(quotes[below(quotes.length)]!);
    },
    async wheel() {
      await page.mouse.move(...middle);
      const way = eitherWay(120);
      // The draw is 0 to 5, which makes 1 to 6 notches, all one way.
      for (let notch = below(6); notch >= 0; notch--) await page.mouse.wheel(0, way);
    },
    async keyboard() {
      const { height } = page.viewportSize()!;
      // The height switches between 844 and 544 and stays so for the steps that follow.
      await page.setViewportSize({ width: 390, height: height === 844 ? 544 : 844 });
    },
    async pill() {
      const pill = page.getByRole('button', { name: /^(回底部|\d+条新消息)$/ }).last();
      // isVisible doesn't wait, so without a pill the step does nothing.
      if (await pill.isVisible()) await pill.click();
    },
    async leave() {
      await page.getByRole('button', { name: '返回' }).last().click();
      await expect(page.getByTestId('chat')).toHaveCount(0);
      // Up to three messages arrive while the chat is closed.
      for (let count = below(4); count > 0; count--) await write();
      await openChat();
    },
  };

  await service.control('fill', { conversation_id: 'p_1_2', count: 60 });
  while (sent.length < 40) await write();
  // The script must be registered before signIn loads the page, or the first messages shown would
  // not be noted.
  await page.addInitScript(keepSight);
  await signIn(page, service);
  await openChat();
  await standsStill(page);
  while (done.length < stepCount) {
    // Taken before the habit, which may write by itself, so the check below covers whatever was
    // sent during the step.
    const count = sent.length;
    const [name, act] = Object.entries(habits)[below(Object.keys(habits).length)]!;
    done.push(name);
    await Promise.all([act(), below(4) === 0 && write()]);
    const rested = await hears();
    if (sent.length > count) expect(rested.isTold, story(`hidden, ${rested.gap} px`)).toBe(true);

    // Now only the friend does something.
    if (below(3) > 0) continue;
    await write();
    const after = await hears();
    expect(after.isTold, story(`hidden, ${rested.gap} and then ${after.gap} px`)).toBe(true);
    // The gap is 0 at the newest message and grows upwards. A reader at the end must be carried
    // along, and one more than 125 px away must not be moved. At a gap of 60 neither rule applies,
    // only that they are told.
    if (rested.gap < 1 && !rested.hasPill) expect(after.gap, story('left behind')).toBeLessThan(1);
    if (rested.gap > 125) expect(movedPx(rested, after), story('moved while reading')).toBeLessThan(3);
  }
  friend.close();
});
