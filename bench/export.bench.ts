/*
 * Measures the making of a PDF in two ways: through the app, from selecting messages to the list
 * of exports, and through a harness that draws 2,000 messages directly. The first test reports the
 * longest task of each step, the second also the peak of memory. Each figure is taken once and
 * goes straight to report, without the repeated tries of check, and neither page is throttled.
 */
import { readFileSync } from 'node:fs';
import type { Browser } from '@playwright/test';
import { signIn, test } from '../e2e/app';
import type { Harness } from '../e2e/export/main';
import { servePage } from '../e2e/servePage';
import { blockedDuring, loadWholeChat, report } from './measure';

const address = servePage();

test('a long chat becomes a PDF', async ({ page, service }) => {
  await service.control('fill', { conversation_id: 'p_1_2', count: 450 });
  await signIn(page, service);
  await page.getByTestId('home').getByText('陈屿').first().click();
  const rows = page.locator('[data-message]');
  const area = page.getByTestId('messages');
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  await loadWholeChat(page);
  // Each step works on what the one before left on the screen, so their order is fixed. The half
  // second belongs to the measured work, to catch tasks that a click sets off after it has
  // returned.
  const step = async (what: string, work: () => Promise<void>) => {
    const { longestMs } = await blockedDuring(page, async () => {
      await work();
      await page.waitForTimeout(500);
    });
    report(what, longestMs, 100);
  };

  await step('the longest task while selecting starts', async () => {
    await rows.first().locator('div[class*=bubble]').first().click({ button: 'right' });
    await page.getByRole('menuitem', { name: '多选' }).click();
  });
  await area.evaluate((element) => {
    element.scrollTop = 0;
  });
  // The label is put together before step is called, so counting the rows isn't part of what is
  // measured.
  await step(`while ${await rows.count()} messages are selected`, () => button('选到这里').last().click());
  await step('while the PDF is asked for', async () => {
    await button('导出').click();
    await button('导出 PDF').click();
    await button('下一步').click();
  });
  await step('while it is drawn and the list of exports opens', async () => {
    await button('完成').click();
    await page.getByRole('heading', { name: '导出记录' }).waitFor({ timeout: 120_000 });
  });
  await step('while the chat comes back', async () => {
    await button('返回').last().click();
    await page.getByRole('heading', { name: '导出记录' }).waitFor({ state: 'detached' });
  });
});

test('2,000 messages with 100 pictures become a PDF', async ({ page, browser }) => {
  const picture = readFileSync('devserver/static/samples/camp.jpg');
  // A hundred different addresses get the same file, so the harness sees a hundred pictures while
  // one is enough on the disk.
  await page.route('**/picture-*.jpg', (route) =>
    route.fulfill({ body: picture, contentType: 'image/jpeg' }),
  );
  await page.goto(address());
  await page.waitForFunction(() => 'harness' in window);
  const before = await megabytes(browser);
  let most = 0;
  // Samples ten times a second. The peak is the whole use and not the growth: what was in use
  // before is printed beside it but not subtracted.
  const watch = setInterval(async () => {
    most = Math.max(most, await megabytes(browser));
  }, 100);
  let size = 0;
  const { longestMs } = await blockedDuring(page, async () => {
    size = await page.evaluate(() => {
      const pictures = Array.from({ length: 100 }, (_, at) => `${location.origin}/picture-${at}.jpg`);
      return (window as never as { harness: Harness }).harness.draw(2000, pictures);
    });
  });
  clearInterval(watch);
  console.log(`${(size / 1e6).toFixed(1)} MB written; ${Math.round(before)} MB were in use before`);
  report('the longest task meanwhile', longestMs, 100);
  report('the memory of the page and its worker', most, 300, 'MB');
});

/** The memory that the browser's pages take. What several of them use counts in parts. */
async function megabytes(browser: Browser): Promise<number> {
  // The list of processes belongs to the whole browser, so it takes a session with the browser
  // instead of one with a page. Detaching keeps the frequent samples from piling up sessions.
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  await session.detach();
  const pages = processInfo.filter(({ type }) => type === 'renderer');
  return pages.reduce((sum, { id }) => {
    // The figure is in kB, so 184000 adds 184 MB. This needs Linux and a browser on the same
    // machine, since the process id is looked up under /proc.
    const use = readFileSync(`/proc/${id}/smaps_rollup`, 'utf8');
    return sum + Number(/^Pss:\s+(\d+)/m.exec(use)![1]) / 1000;
  }, 0);
}
