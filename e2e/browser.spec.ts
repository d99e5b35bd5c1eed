/*
 * Takes links from a chat message into the frame where the app shows web pages, and checks what
 * stands there, how one gets out again and what a framed page can reach. `receive` has demo2's
 * text sent through the service and opens the chat as demo1; the test then taps a link and looks
 * into the iframe. Routes answer in place of the web where a page has to load, so they are set
 * before the tap. The tests lean on the browser's joint history, to which frame and app both add.
 */
import type { Page } from '@playwright/test';
import { expect, type LocalService, signIn, test } from './app';

/** Somebody writes the text to demo1, who opens the chat; a tap on the link is left to the test. */
async function receive(page: Page, service: LocalService, text: string): Promise<void> {
  await signIn(page, service);
  await service.say('demo2', 1, text);
  await page.getByTestId('home').getByText('陈屿').first().click();
  await page.getByTestId('chat').waitFor();
}

const link = (page: Page, text: string) => page.getByTestId('messages').getByRole('link', { name: text });
const press = (page: Page, name: string) => page.getByRole('button', { name }).click();

test('a link opens its page, whose own links lead on and back', async ({ page, service }) => {
  const loads: string[] = [];
  // Set on the context and not on the page, so that it also answers for the tab opened further
  // down.
  await page.context().route('https://*.news.example/*', (route) => {
    loads.push(route.request().url());
    const next = '<a href="https://b.news.example/2">下一篇</a>';
    return route.fulfill({ contentType: 'text/html', body: `<h1>${route.request().url()}</h1>${next}` });
  });
  await receive(page, service, '看这个：WWW.news.example/1#a。很有意思');
  // Two quick clicks may open one frame only: `frameLocator` is strict and fails when it finds
  // two. The name is matched as a part and without regard to case.
  await link(page, 'WWW').dblclick();
  const frame = page.frameLocator('iframe');
  // The heading repeats the address as the request carried it, so the `#a` of the link is missing
  // here.
  const shows = (url: string) => expect(frame.getByRole('heading')).toHaveText(`https://${url}`);
  await shows('www.news.example/1');
  await expect(page.getByRole('heading', { name: '网页' })).toContainText('www.news.example');

  await frame.getByRole('link').click();
  await shows('b.news.example/2');
  // A step inside the frame is an entry in the history of the whole page, so going back here moves
  // the frame and leaves it open.
  await page.evaluate(() => history.back());
  await shows('www.news.example/1');
  await frame.getByRole('link').click();
  await shows('b.news.example/2');

  await press(page, '更多');
  // The wait begins before the press, as a tab that opens at once would otherwise be missed.
  const outside = page.context().waitForEvent('page');
  await press(page, '在浏览器打开');
  // The browser gets the link from the message, with its fragment, though the frame is at
  // `b.news.example/2` by now.
  expect((await outside).url()).toBe('https://www.news.example/1#a');
  // A tab behind another one doesn't finish its animations.
  await (await outside).close();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await shows('b.news.example/2');
  await press(page, '更多');
  // Empties the very array that the route writes to, so what the poll finds was loaded after this.
  // Refreshing loads the message's link again, not the page last seen.
  loads.length = 0;
  await press(page, '刷新');
  // The runner can lose sight of a frame that takes another's place, so the answers tell.
  await expect.poll(() => loads).toEqual(['https://www.news.example/1']);

  // The pages seen in the frame leave nothing for the back button to go through.
  await press(page, '关闭');
  await expect(page.locator('iframe')).toHaveCount(0);
  // One step has to be enough to leave the chat.
  await page.evaluate(() => history.back());
  await expect(page.getByTestId('chat')).toHaveCount(0);
});

test('a page that refuses to be framed opens in the browser', async ({ page, service }) => {
  // The header forbids frames alone, so the same answer still shows in a tab of its own.
  const headers = { 'X-Frame-Options': 'DENY' };
  await page.context().route('https://bank.example/*', (route) => route.fulfill({ headers, body: '银行' }));
  await receive(page, service, 'https://bank.example/1');
  await link(page, 'bank').click();
  const outside = page.context().waitForEvent('page');
  await press(page, '在浏览器打开');
  expect((await outside).url()).toBe('https://bank.example/1');
});

test('blocked pages say why, whoever blocks them, and can be asked back', async ({ page, service }) => {
  const hosts = ['fresh-phishing.example', 'www.gambling.example', 'phishing.example'];
  await receive(page, service, hosts.map((host) => `https://${host}/a`).join(' '));
  await link(page, hosts[0]!).click();
  await expect(page.getByText('该网页今日被多人举报，正在核实。')).toBeVisible();
  await press(page, '关闭');
  await link(page, hosts[1]!).click();
  await expect(page.getByRole('heading', { name: '网页包含违规内容' })).toBeVisible();
  await press(page, '关闭');

  // With an error set for the check of links, the third host still has to be blocked with its
  // reason.
  await service.control('rule', { path: '/api/im/link/check', code: 500, times: 9 });
  // `phishing.example` is also a part of the first link's name, so two links match and the last is
  // the one meant.
  await link(page, hosts[2]!).last().click();
  await expect(page.getByText('该网页涉嫌仿冒登录页面，骗取账号密码。')).toBeVisible();
  await expect(page.locator('iframe')).toHaveCount(0);
  await press(page, '查看规则');
  await press(page, '我知道了');
  await press(page, '申请恢复访问');
  await expect(page.getByText('已记录恢复访问申请：phishing.example')).toBeVisible();
});

test("a page uploaded by somebody else reads nothing of the app, even from the app's own host", async ({
  page,
  service,
}) => {
  // Code for the uploaded page to try, under the name it reports if the code runs through.
  const attempts = {
    memory: 'parent.document.title',
    preferences: 'localStorage.length',
    databases:
      'await new Promise((done, fail) => { const r = indexedDB.open("x"); r.onsuccess = done; r.onerror = fail; })',
    files: 'await navigator.storage.getDirectory()',
    cookies: 'document.cookie',
    service: 'await (await fetch("/api/user/info")).text()',
    address: 'top.location = "https://evil.example"',
  };
  // Each attempt has its own `try`, so one refusal doesn't keep the next from being made. A name
  // is added only after its code has finished.
  const script = Object.entries(attempts).map(
    ([name, code]) => `try { ${code}; read.push("${name}"); } catch {}`,
  );
  // As from a service that forgets to mark what people upload.
  await page.route('**/api/uploads/im/evil.html', (route) =>
    route.fulfill({
      contentType: 'text/html',
      body: `<h1></h1><script type="module">const read = []; ${script.join('\n')}
        document.querySelector('h1').textContent = 'read: ' + read;</script>`,
    }),
  );
  // The address has the app's own origin, so the browser's rule of origins alone would keep
  // nothing from this page.
  await receive(page, service, `${service.url}/api/uploads/im/evil.html`);
  await link(page, 'evil').click();
  await expect(page.frameLocator('iframe').getByRole('heading')).toHaveText('read: ');
  // The last attempt sends the whole window elsewhere, which would show here.
  expect(page.url()).toBe(`${service.url}/`);
});
