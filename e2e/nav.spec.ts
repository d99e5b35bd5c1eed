/*
 * Checks that the stack of pages, sheets and dialogs stays in step with the browser's history,
 * whether things are closed by the back button, by touch, by keys or by the program. Every test
 * starts at a freshly loaded root page titled 根, and each further page adds a plus to the title.
 * Most tests end a step by comparing the depth of the stack, the depth kept in the history state
 * and the number of sections in the document. Touches go through Finger, which works with spots on
 * the screen, so moving parts have to be at rest before they are measured.
 */
import { expect, type Page, test } from '@playwright/test';
import { Finger } from './Finger';
import { servePage } from './servePage';
import { atRest, frames, slowMotion } from './waits';

/**
 * This is a function, and the hook below calls it for each test instead of reading an address
 * while the file loads.
 */
const address = servePage();

test.beforeEach(async ({ page }) => {
  await page.goto(address());
  await expect(title(page)).toHaveText('根');
});

/**
 * Covered pages stay in the document but carry aria-hidden, so what is left is the one on top. The
 * lookups below start from it, because the pages share the names of their buttons.
 */
const top = (page: Page) => page.locator('section:not([aria-hidden])');
const title = (page: Page) => top(page).locator('h1');
const press = (page: Page, name: string) => top(page).getByRole('button', { name, exact: true }).click();
/**
 * Steps back from inside the page and returns at once, without waiting for the closing to finish.
 * That lets a test press again while pages still move.
 */
const back = (page: Page, times = 1) =>
  page.evaluate((count) => {
    for (let press = 0; press < count; press++) history.back();
  }, times);

/**
 * Works only from the root, because the expected titles are counted from there: after the second
 * page it is 根++.
 */
async function openPages(page: Page, count: number): Promise<void> {
  for (let depth = 1; depth <= count; depth++) {
    await press(page, '下一页');
    await expect(title(page)).toHaveText(`根${'+'.repeat(depth)}`);
  }
}

/** The history has to stand where the stack stands, or the next press of the back button does the wrong thing. */
async function expectDepth(page: Page, depth: number): Promise<void> {
  // And stay there for a while.
  const lastDepths = () =>
    page.evaluate(async () => {
      // Collects each different pair of depths seen over eight frames. A single pair such as '2 2'
      // means that stack and history agree and nothing changed meanwhile; if they were still
      // settling, the set would hold several pairs and the poll would try again.
      const seen = new Set<string>();
      for (let frame = 0; frame < 8; frame++) {
        await new Promise(requestAnimationFrame);
        seen.add(`${window.nav.depth} ${history.state.depth}`);
      }
      return [...seen];
    });
  await expect.poll(lastDepths).toEqual([`${depth} ${depth}`]);
  // The root is a section at depth 0, so depth 2 means three sections. Sheets and dialogs count
  // like pages.
  await expect(page.locator('section')).toHaveCount(depth + 1);
}

test('a covered page rests unseen and comes back as it was', async ({ page }) => {
  const body = page.locator('section').first().locator('h1 >> xpath=../following-sibling::div');
  await body.evaluate((element) => {
    // A position other than 0, so that a page which was rebuilt or lost its scrolling would show
    // it.
    element.scrollTop = 10;
  });
  await openPages(page, 1);
  await expect(page.getByTestId('根:top')).toHaveText('false');
  await expect(body).not.toBeVisible();
  await press(page, '带结果返回');
  await expect(page.getByTestId('根:result')).toHaveText('好');
  await expect.poll(() => body.evaluate((element) => element.scrollTop)).toBe(10);
  await expectDepth(page, 0);
});

/**
 * Each work runs in the browser between the finger's coming down and its lifting. What is heard is
 * the log of clicks, 丙 coming from a second tap made afterwards.
 */
const presses = [
  { change: 'stays', heard: '甲丙', work: () => {} },
  { change: 'goes down', heard: '甲丙', work: (rows: Element) => rows.append(rows.firstChild!) },
  { change: 'goes', heard: '丙', work: (rows: Element) => rows.firstChild!.remove() },
  {
    change: 'is drawn anew',
    heard: '甲丙',
    // Swaps the rows for a copy, so the button first touched is no longer in the document and the
    // click has to reach the one that took its place.
    work: (rows: Element) => {
      const anew = rows.cloneNode(true) as Element;
      anew.append('到了');
      rows.replaceWith(anew);
    },
  },
];
for (const { change, heard, work } of presses)
  test(`a tap means the button that the finger came down on, which ${change} meanwhile`, async ({ page }) => {
    const rows = await page.evaluateHandle(() => {
      const place = document.createElement('div');
      place.style.cssText = 'position: absolute; inset: 0 0 auto; line-height: 60px';
      // Both rows have a button called 甲. The title of the row goes into the log ahead of it and
      // tells the two apart.
      const row = (title: string) => `<li title="${title}" style="display: grid"><button>甲</button></li>`;
      place.innerHTML = `<div>${row('')}${row('另一个')}</div><button>丙</button>`;
      document.querySelector('section > div')!.append(place);
      document.title = '';
      addEventListener('click', ({ target }) => {
        const button = target as Element;
        document.title += (button.closest('li')?.title ?? '') + button.textContent;
      });
      return place.firstElementChild!;
    });
    const finger = new Finger(page);
    // The lines are 60 pixels high, so 30 is the middle of the first row.
    await finger.down([200, 30]);
    await rows.evaluate(work);
    await finger.lift();
    // Serves as an end mark. Once 丙 is in the title, the first tap has had its chance, and the
    // whole log can be compared at once.
    await finger.tap(await Finger.over(page.getByRole('button', { name: '丙' })));
    await expect(page).toHaveTitle(/丙$/);
    expect(await page.title()).toBe(heard);
  });

test('each quick tap presses its own button, though the next finger is down before its click comes', async ({
  page,
}) => {
  await page.evaluate(() => {
    const place = document.createElement('div');
    place.style.cssText = 'position: absolute; inset: 0 0 auto; display: grid; line-height: 60px';
    place.innerHTML = '<button>甲</button><button>乙</button><button>丙</button>';
    document.querySelector('section > div')!.append(place);
    document.title = '';
    addEventListener('click', ({ target }) => {
      document.title += (target as Element).textContent;
    });
    addEventListener('pointerdown', waitForAll, { once: true });
    function waitForAll() {
      const request = new XMLHttpRequest();
      // A synchronous request, which stops the page in the middle of the first finger's
      // pointerdown until the route answers.
      request.open('GET', '/busy', false);
      request.send();
    }
  });
  const finger = new Finger(page);
  const tap = (y: number) => finger.tap([200, y]);
  // The page is busy with the first finger until the others have been there.
  await page.route('**/busy', async (route) => {
    // Not awaited: the page can't handle these touches before the request is answered, and waiting
    // for them here would block that answer.
    void Promise.all([tap(90), tap(150)]);
    // Gives both touches time to arrive while the page is stuck. They fall on 乙 (60 to 120) and 丙
    // (120 to 180).
    await new Promise((resolve) => setTimeout(resolve, 100));
    await route.fulfill();
  });
  await tap(30);
  await expect(page).toHaveTitle('甲乙丙');
});

test('a tap beside a sheet closes it once it has come in', async ({ page }) => {
  const endSlowMotion = await slowMotion(page);
  await press(page, '面板');
  const finger = new Finger(page);
  // The sheet is still on its way in, so this tap must leave it open.
  await finger.tap([200, 30]);
  await frames(page, 4);
  await expectDepth(page, 1);
  await endSlowMotion();
  await atRest(page);
  await finger.tap([200, 30]);
  await expectDepth(page, 0);
});

test('what opens by itself takes taps only when it has stood still for a moment', async ({ page }) => {
  await page.evaluate(() => {
    // Kept before the function is replaced, or the replacement would end up calling itself.
    const later = window.setTimeout.bind(window);
    const moment = { pass: () => {} };
    const held = (run: () => void, ms?: number) => {
      // Only timers of 600 ms are held, and the test decides when they run. All others go on as
      // usual, so the page can still move and come to rest.
      if (ms !== 600) return later(run, ms);
      moment.pass = run;
      return 0;
    };
    // Has to be in place before the dialog opens, or its timer would already be running.
    Object.assign(window, { setTimeout: held, moment });
    void window.nav.show('dialog', () => '群聊邀请', { isUnasked: true });
  });
  await atRest(page);
  const finger = new Finger(page);
  // The dialog is at rest, but its moment hasn't passed, so the tap beside it is ignored. After
  // the held callback has run, the same tap closes it.
  await finger.tap([200, 30]);
  await frames(page, 4);
  await expectDepth(page, 1);
  await page.evaluate(() => (window as unknown as { moment: { pass(): void } }).moment.pass());
  await finger.tap([200, 30]);
  await expectDepth(page, 0);
});

test('two taps on the button that leads back close one page', async ({ page }) => {
  await openPages(page, 3);
  await atRest(page);
  const button = top(page).getByRole('button', { name: '带结果返回', exact: true });
  await new Finger(page).tap(await Finger.over(button), 2);
  // From 3 to 2. If the second tap reached the button of the page below, it would be 1.
  await expectDepth(page, 2);
});

test('each press of the back button closes one, also while pages still move', async ({ page }) => {
  await openPages(page, 4);
  await back(page);
  await expect(title(page)).toHaveText('根+++');
  await back(page);
  // Two presses in a row, the second without waiting for the first. Together with the one before
  // they take the stack from 4 to 1.
  await back(page);
  await expect(title(page)).toHaveText('根+');
  await expectDepth(page, 1);
  await press(page, '下一页');
  // Comes straight after the opening, so the new page has to close while it may still be coming
  // in.
  await back(page);
  await expectDepth(page, 1);
  await press(page, '返回');
  await expectDepth(page, 0);
});

test('the forward button and a reload leave a sane history', async ({ page }) => {
  await openPages(page, 3);
  await back(page);
  await expectDepth(page, 2);
  await page.evaluate(() => {
    // The listener is set before the step forward, and the test waits for it. Otherwise the depth
    // could be checked before anything had happened, and would pass for the wrong reason.
    const arrival = new Promise((resolve) => addEventListener('popstate', resolve, { once: true }));
    history.forward();
    // Drops the event, so that nothing has to be carried out of the page.
    return arrival.then(() => {});
  });
  await expectDepth(page, 2);
  await page.reload();
  await expect(title(page)).toHaveText('根');
  // The open pages are lost by a reload, and the depth in the history has to return to 0 with
  // them.
  await expectDepth(page, 0);
  await openPages(page, 1);
  await back(page);
  await expectDepth(page, 0);
});

test('a jump over several history entries closes only the top', async ({ page }) => {
  await openPages(page, 3);
  // Asks the browser for three steps at once. The stack gives up one page, and the history has to
  // be brought back to depth 2.
  await page.evaluate(() => history.go(-3));
  await expect(title(page)).toHaveText('根++');
  await expectDepth(page, 2);
});

test('a guard refuses or asks first, and the back button goes on working', async ({ page }) => {
  await openPages(page, 2);
  await press(page, '返回前询问');
  await back(page);
  const dialog = page.getByRole('dialog');
  await expect(dialog).toContainText('放弃编辑？');
  // The question lies on the stack itself: two pages and the dialog.
  await expectDepth(page, 3);
  await back(page);
  await expect(dialog).toHaveCount(0);
  // Going back from the question closes only the question, and the page that asked it stays.
  await expectDepth(page, 2);
  await press(page, '返回');
  await press(page, '放弃');
  await expect(title(page)).toHaveText('根+');
  await expectDepth(page, 1);

  await press(page, '不许返回');
  // Every refused step has to be made good in the history, or after a few of them the back button
  // would leave the app.
  for (let attempt = 0; attempt < 3; attempt++) await back(page);
  await expectDepth(page, 1);
  // The guard stops the back button, but not the page's own closing with a result.
  await press(page, '带结果返回');
  await expectDepth(page, 0);
});

test('closes and openings by the program, many at once', async ({ page }) => {
  await openPages(page, 3);
  await press(page, '面板');
  await page.evaluate(() => {
    // Both calls run in one go, before the browser has reported any step in the history. Four
    // entries go and the dialog comes, which leaves depth 1.
    window.nav.popToRoot();
    void window.nav.show('dialog', () => '提示');
  });
  await expect(page.getByRole('dialog')).toHaveText('提示');
  await expectDepth(page, 1);
  await back(page);
  await expectDepth(page, 0);
  await page.evaluate(() => {
    // Five openings and two closings without a pause: 5 − 2 = 3.
    for (let count = 0; count < 5; count++) void window.nav.show('page', () => `${count}`);
    window.nav.back();
    window.nav.back();
  });
  await expectDepth(page, 3);
  await page.evaluate(() => window.nav.popToRoot());
  await expectDepth(page, 0);
});

test('the focus moves into a dialog and returns; Escape and a tap outside close it', async ({ page }) => {
  const opener = top(page).getByRole('button', { name: '确认框' });
  await opener.click();
  const dialog = page.getByRole('dialog');
  await expect(dialog).toBeFocused();
  await page.keyboard.press('Tab');
  await expect(dialog.getByRole('button', { name: '取消' })).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(opener).toBeFocused();
  // Leaving by Escape counts as a no, so the caller gets false and isn't left waiting.
  await expect(page.getByTestId('根:result')).toHaveText('false');
  await expectDepth(page, 0);
  await opener.click();
  await page.mouse.click(20, 400);
  await expectDepth(page, 0);
  await opener.click();
  await press(page, '删除');
  await expect(page.getByTestId('根:result')).toHaveText('true');
});

test('after typing the focus returns without a frame, until keys are used', async ({ page }) => {
  const opener = top(page).getByRole('button', { name: '下一页' });
  const frame = () => opener.evaluate((element) => getComputedStyle(element).outlineStyle);
  for (const _ of ['once', 'again']) {
    await opener.tap();
    await expectDepth(page, 1);
    await top(page).getByPlaceholder('请输入').fill('你好');
    // A key pressed while typing in a field must not count as moving about by keys, which is what
    // brings the frame back.
    await page.keyboard.press('a');
    await back(page);
    await expectDepth(page, 0);
    await expect(opener).toBeFocused();
    expect(await frame()).toBe('none');
  }
  // The focus is on the button, as just checked, so Enter opens the page. This time the keyboard
  // was used to get there, and the frame has to show.
  await page.keyboard.press('Enter');
  await expectDepth(page, 1);
  await back(page);
  await expectDepth(page, 0);
  await expect(opener).toBeFocused();
  expect(await frame()).toBe('solid');
});

test('a replaced page leaves no trace in the history', async ({ page }) => {
  await openPages(page, 2);
  // The cast satisfies the type check for a page name it doesn't know. The last argument turns up
  // as the result at 根+, the page that had opened the replaced one.
  await page.evaluate(() => void window.nav.replace('lazy' as 'scan', undefined, '换'));
  await expect(title(page)).toHaveText('慢页面');
  await expectDepth(page, 2);
  await back(page);
  await expect(title(page)).toHaveText('根+');
  await expect(page.getByTestId('根+:result')).toHaveText('换');
  await expectDepth(page, 1);
});

test('a finger drags pages and sheets away, or lets them go back', async ({ page }) => {
  const finger = new Finger(page);
  await openPages(page, 1);
  await atRest(page);
  // Starts at the left edge but lets go too early, so the page slides back and the one beneath is
  // hidden again.
  await finger.drag([5, 500], [120, 505]);
  await expectDepth(page, 1);
  await expect(page.locator('section > *').first()).not.toBeVisible();
  // Long enough, but begun in the middle of the page, where a drag doesn't lead back.
  await finger.drag([200, 500], [380, 505]);
  await expectDepth(page, 1);
  await finger.drag([5, 500], [330, 505]);
  await expectDepth(page, 0);

  await press(page, '面板');
  await atRest(page);
  // A sheet is dragged downwards: 100 pixels let it return, while 590 close it.
  await finger.drag([200, 200], [200, 300]);
  await expectDepth(page, 1);
  await finger.drag([200, 200], [205, 790]);
  await expectDepth(page, 0);
});

test('a drag ends with its own finger, wherever another one comes down', async ({ page }) => {
  await press(page, '面板');
  await atRest(page);
  const finger = new Finger(page);
  const beside = [200, 20] as const;
  // The second finger comes down once on the sheet and once beside it. Neither may end the drag or
  // close the sheet, although a tap of its own on the latter spot does so afterwards.
  for (const other of [[200, 700], beside] as const) {
    await finger.slideBeside([200, 200], [200, 216], other);
    await expectDepth(page, 1);
  }
  await finger.tap(beside);
  await expectDepth(page, 0);
});

test('a wide window shows a phone in its middle, with all that lies over the page', async ({ page }) => {
  await page.setViewportSize({ width: 1000, height: 800 });
  const column = (await page.locator('section').first().boundingBox())!;
  // The column is 430 wide and centred: (1000 − 430) / 2 = 285, which puts its right edge at 715.
  expect([column.x, column.width]).toEqual([285, 430]);
  await press(page, '面板');
  await atRest(page);
  expect(await top(page).getByRole('dialog').boundingBox()).toMatchObject({ x: 285, width: 430 });
  await back(page);
  // Long enough to spread over the window if the column didn't limit it.
  await page.evaluate(() => window.VemoToast.show('很长的提示'.repeat(30)));
  const toast = (await page.getByRole('status').boundingBox())!;
  expect([toast.x >= 285, toast.x + toast.width <= 715]).toEqual([true, true]);
  await openPages(page, 1);
  await atRest(page);
  // Starts 5 pixels inside the column. The edge that counts is the column's, not the window's.
  await new Finger(page).drag([290, 500], [650, 505]);
  await expectDepth(page, 0);
});

test('a page shows its frame while its code loads, and a failed load can be repeated', async ({ page }) => {
  // Has to come before the press, so that the loading of the page stays open until failLoad ends
  // it.
  await page.evaluate(() => window.holdNextLoad());
  await press(page, '慢页面');
  // The frame already offers a way back while the code is missing.
  await expect(top(page).getByRole('button', { name: '返回' })).toBeVisible();
  await page.evaluate(() => window.failLoad());
  await press(page, '重试');
  await expect(title(page)).toHaveText('慢页面');
  await back(page);
  await expectDepth(page, 0);
});
