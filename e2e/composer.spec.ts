/*
 * Drives the message composer in a real browser with typing, touch and raw DevTools input, then
 * checks the text, the cursor, the sent messages and where the bar stands. Before each test the
 * page is loaded afresh, the shared `device` is replaced by a session for that page, and the field
 * is tapped so that input has a focused target. Results are read through `window.composer` and
 * `window.host`, which the page has to put there itself. Most of these reads are polled, because
 * the page may take in an input after the call that sent it has returned.
 */
import { type CDPSession, expect, type Page, test } from '@playwright/test';
import type { ComposerStore } from '@/composer';
import type { FakeHost } from '@/composer/testing';
import { Finger } from './Finger';
import { servePage } from './servePage';
import { frames } from './waits';

declare global {
  interface Window {
    composer: ComposerStore;
    host: FakeHost;
  }
}

const address = servePage();
let device: CDPSession;

test.beforeEach(async ({ page }) => {
  // The pictures of the emoji.
  await page.route('**/api/**', (route) => route.abort());
  // The route has to be in place before the page loads, or the first requests would slip past it.
  await page.goto(address());
  device = await page.context().newCDPSession(page);
  await field(page).tap();
});

const field = (page: Page) => page.getByRole('textbox', { name: '输入消息' });
/**
 * Without `exact`, Playwright would also match a button whose name merely contains the given one.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const text = (page: Page) => page.evaluate(() => window.composer.state.text);
/**
 * The page starts with two messages of its own, so an untouched chat gives an empty list here.
 */
const sent = (page: Page) =>
  page.evaluate(() => window.host.state.messages.slice(2).map((message) => message.text));

/** What an input method shows while a word isn't decided. */
const compose = (word: string) =>
  device.send('Input.imeSetComposition', {
    text: word,
    selectionStart: word.length,
    selectionEnd: word.length,
  });

test('Enter sends a finished text and never one that is being composed', async ({ page }) => {
  await compose('nihao');
  // A key that the input method takes for itself arrives as "Process" with key code 229, though
  // its physical code is still Enter. A handler that went by the physical code would send the
  // unfinished "nihao".
  await device.send('Input.dispatchKeyEvent', {
    type: 'rawKeyDown',
    key: 'Process',
    code: 'Enter',
    windowsVirtualKeyCode: 229,
  });
  // Commits the word: the text replaces the composition, so "nihao" is gone and not followed by
  // "你好".
  await device.send('Input.insertText', { text: '你好' });
  await expect.poll(() => text(page)).toBe('你好');
  await expect.poll(() => sent(page)).toEqual([]);
  await page.keyboard.press('Shift+Enter');
  await page.keyboard.type('吗');
  await page.keyboard.press('Enter');
  // One entry in the whole list also proves that neither the earlier Enter nor Shift+Enter sent
  // anything.
  await expect.poll(() => sent(page)).toEqual(['你好\n吗']);
  await expect.poll(() => text(page)).toBe('');
});

test('the send button takes the word being composed and leaves the focus in the field', async ({ page }) => {
  await page.evaluate(() => {
    const textbox = document.querySelector('[role=textbox]')!;
    // Leaves a lasting mark, since a focus that left and came back would look untouched at the
    // end.
    textbox.addEventListener('blur', () => textbox.setAttribute('data-was-left', ''));
  });
  await compose('ma');
  await button(page, '发送').tap();
  // Typed without another tap on the field, so it arrives there only if the focus has stayed.
  await page.keyboard.type('b');
  await expect.poll(() => sent(page)).toEqual(['ma']);
  await expect.poll(() => text(page)).toBe('b');
  await expect(field(page)).not.toHaveAttribute('data-was-left');
});

test('a keyboard that inserts what was copied keeps its lines', async ({ page }) => {
  await page.keyboard.type('ad');
  await page.keyboard.press('ArrowLeft');
  await device.send('Input.insertText', { text: 'b\n\nc' });
  await expect.poll(() => text(page)).toBe('ab\n\ncd');
  // Shows that the cursor stands behind the inserted text, between "c" and "d", and not at the end
  // of a line or of the field.
  await page.keyboard.type('!');
  await expect.poll(() => text(page)).toBe('ab\n\nc!d');
});

test('emoji are pictures in the field and tokens in the text', async ({ page }) => {
  await page.keyboard.type('a[呲牙]b');
  await expect(field(page).locator('img')).toHaveCount(1);
  await page.keyboard.press('ArrowLeft');
  // "a" is one character and the token "[呲牙]" four, so the place before "b" is 1 + 4 = 5, though
  // the field shows a single picture.
  await expect.poll(() => page.evaluate(() => window.composer.state.selection.end)).toBe(5);
  await button(page, '表情').tap();
  await button(page, '微笑').tap();
  await expect.poll(() => text(page)).toBe('a[呲牙][微笑]b');
  // Takes away the whole token "[微笑]" and not just its bracket; the paste below gives back
  // "a[呲牙]b".
  await button(page, '删除').tap();
  await field(page).tap();
  await page.keyboard.press('Control+A');
  await page.keyboard.press('Control+X');
  await expect.poll(() => text(page)).toBe('');
  await page.keyboard.press('Control+V');
  await expect.poll(() => text(page)).toBe('a[呲牙]b');
  // One undo takes back the whole paste but not the cut before it, so the field is empty again.
  await page.keyboard.press('Control+Z');
  await expect.poll(() => text(page)).toBe('');
});

// The tap goes to the second picture, whose token spans 5 to 9. On its left the cursor lands at 5
// and Backspace removes "[呲牙]"; on its right it lands at 9 and Backspace removes "[微笑]".
for (const [half, share, left] of [
  ['left', 0.2, 'a[微笑]b'],
  ['right', 0.8, 'a[呲牙]b'],
] as const) {
  test(`a tap on the ${half} half of an emoji takes the cursor there`, async ({ page }) => {
    await page.keyboard.type('a[呲牙][微笑]b');
    const { x, y, width, height } = (await field(page).locator('img').last().boundingBox())!;
    await new Finger(page).tap([x + width * share, y + height / 2]);
    const cursor = () => page.evaluate(() => window.composer.state.selection.end);
    await expect.poll(cursor).toBe(half === 'left' ? 5 : 9);
    await page.keyboard.press('Backspace');
    await expect.poll(() => text(page)).toBe(left);
  });
}

test('nothing in the bar moves with the first letter', async ({ page }) => {
  for (const scale of [0.85, 1, 1.4]) {
    await page.evaluate((scale) => {
      document.documentElement.style.setProperty('--vemo-text-scale', String(scale));
    }, scale);
    const empty = [await field(page).boundingBox(), await button(page, '表情').boundingBox()];
    await page.keyboard.type('n');
    await expect(button(page, '发送')).toBeVisible();
    expect([await field(page).boundingBox(), await button(page, '表情').boundingBox()]).toEqual(empty);
    // Empties the field and waits for the button of an empty bar, so that the next scale is
    // measured from the same state.
    await page.keyboard.press('Backspace');
    await expect(button(page, '更多')).toBeVisible();
  }
});

test('keyboard, sheets and the message menu trade places without a jump', async ({ page }) => {
  const { width, height } = page.viewportSize()!;
  const keyboardHeight = 310;
  // There is no real on-screen keyboard here; a viewport that is 310 pixels shorter stands for an
  // open one. The frames before and after let the page react to the last step and to the new size.
  const setKeyboard = async (isOpen: boolean) => {
    await frames(page, 8);
    await page.setViewportSize({ width, height: isOpen ? height - keyboardHeight : height });
    await frames(page, 2);
  };
  await setKeyboard(true);
  // The page holds the room for a keyboard that is due for a while only. This one comes when the machine lets it.
  await page.evaluate(() => {
    const later = window.setTimeout.bind(window);
    const longPressMs = 500;
    // Timers under 400 ms and the one of exactly 500 ms keep their time; others take a hundred
    // times as long, so 600 ms becomes a minute. The long press further down thus still fires.
    const patient = (work: () => void, ms = 0) => later(work, ms < 400 || ms === longPressMs ? ms : ms * 100);
    Object.assign(window, { setTimeout: patient });
  });
  await page.evaluate(() => {
    const seen: number[] = [];
    Object.assign(window, { seen });
    const look = () => {
      // Noted once per frame from the moment the keyboard is open, so even a jump that lasts one
      // frame leaves a second value.
      seen.push(document.querySelector('[role=textbox]')!.getBoundingClientRect().bottom);
      requestAnimationFrame(look);
    };
    look();
  });

  await button(page, '表情').tap();
  await setKeyboard(false);
  await button(page, '更多').tap();
  await expect(button(page, '相册')).toBeVisible();
  await field(page).tap();
  await setKeyboard(true);
  await new Finger(page).hold(page.getByText('好的'), () =>
    page.getByRole('menuitem', { name: '撤回' }).waitFor(),
  );
  await setKeyboard(false);
  await page.getByRole('menuitem', { name: '回复' }).tap();
  await expect(field(page)).toBeFocused();
  await setKeyboard(true);
  // Gives a late movement time to be recorded before the positions are read.
  await frames(page, 30);
  const positions = await page.evaluate(() => [...new Set((window as never as { seen: number[] }).seen)]);
  expect(positions).toHaveLength(1);

  // Comes after the positions are read, because here the bar is meant to move: with nothing open
  // it must drop to the bottom and hold no room for a keyboard.
  await button(page, '空白处').tap();
  await setKeyboard(false);
  await expect.poll(async () => (await field(page).boundingBox())!.y).toBeGreaterThan(height - 80);
});

test('"@" lets one choose members, and a silenced member only learns why', async ({ page }) => {
  // The chat learns of its members while the list is open.
  await page.evaluate(() => {
    const { members } = window.host.state.group;
    window.host.changeGroup({ members: new Map() });
    // `tellMembers` exists only once the composer has asked for a refresh, so the call further
    // down fails if opening the list didn't ask.
    window.host.refreshGroup = async () => {
      Object.assign(window, { tellMembers: () => window.host.changeGroup({ members }) });
    };
  });
  await page.keyboard.type('@');
  await expect(page.getByRole('dialog')).toBeVisible();
  await page.evaluate(() => (window as never as { tellMembers(): void }).tellMembers());
  await page.getByText('AB', { exact: true }).tap();
  await button(page, '完成(1)').tap();
  await expect(field(page)).toBeFocused();
  await page.keyboard.type('来吗');
  // The chosen name completes the "@" already typed and brings its own space, so neither is
  // doubled or lacking.
  await expect.poll(() => text(page)).toBe('@AB 来吗');
  await page.evaluate(() => window.host.changeGroup({ muteAll: true }));
  await button(page, '全体禁言中').tap();
  await expect(page.getByText('全体禁言中，请联系群主或管理员')).toBeVisible();
});
