import { hasWebKit } from '../scripts/browser.mjs';
import { test as base, expect, type LocalService } from './app';
import { WebKit } from './WebKit';

const test = base.extend<{ webKit: WebKit }>({
  // biome-ignore lint/correctness/noEmptyPattern: the runner reads the fixtures a function needs from its pattern
  webKit: async ({}, use) => {
    const webKit = new WebKit();
    await webKit
      .start()
      .then(() => use(webKit))
      .finally(() => webKit.stop());
  },
});

test.skip(!hasWebKit(), 'WebKit has no driver here');
test.slow();

const input = '[aria-label=输入消息]';

const shows = (webKit: WebKit, text: string) =>
  webKit.waitFor((text) => document.body.textContent.includes(text), text);

/** Waits until the app has started anew after `leave`. */
async function restart(webKit: WebKit, leave: () => Promise<unknown>): Promise<void> {
  await webKit.run(() => void Object.assign(window, { isOld: true }));
  await leave();
  await webKit.waitFor(() => !('isOld' in window) && document.querySelector('#root button') !== null);
}

async function say(webKit: WebKit, service: LocalService, text: string): Promise<void> {
  await webKit.tap('[data-conversation] button', '陈屿');
  await webKit.type(input, text);
  // No finger types in the instant in which the field appears, before it listens.
  await webKit.waitFor((input) => {
    const field = document.querySelector(input)!;
    field.dispatchEvent(new Event('input'));
    return !field.hasAttribute('data-placeholder');
  }, input);
  await webKit.tap('[data-testid=chat] button', '发送');
  const friend = await service.tokenOf('demo2');
  const history = () => service.call(friend, '/api/im/message/history?peer_uid=1');
  await expect.poll(async () => JSON.stringify(await history())).toContain(text);
}

test('in WebKit the app sends, outlives a reload, starts afresh on a return, and keeps the feed in place', async ({
  webKit,
  service,
}) => {
  await webKit.command('POST', '/url', { url: service.url });
  await webKit.tap('button', '已有账号登录');
  await webKit.type('[placeholder^=账号]', 'demo1');
  await webKit.type('[placeholder=密码]', 'demo1234');
  await webKit.tap('button', '登录');
  await say(webKit, service, '刷新之前');

  await restart(webKit, () => webKit.run(() => void setTimeout(() => location.reload())));
  await say(webKit, service, '刷新之后');

  await restart(webKit, async () => {
    await webKit.run(() => {
      // What the page that was kept shows when it is back, before the next has loaded.
      addEventListener('pageshow', () => sessionStorage.setItem('shown', document.body.textContent));
      setTimeout(() => location.assign('/api/elsewhere'));
    });
    await webKit.waitFor(() => location.pathname === '/api/elsewhere' && document.readyState === 'complete');
    await webKit.run(() => void setTimeout(() => history.back()));
  });
  // The browser is free not to keep the page.
  expect(await webKit.run(() => sessionStorage.getItem('shown') ?? '')).toBe('');
  await say(webKit, service, '回来之后');

  const friend = await service.tokenOf('demo2');
  const publish = (content: string) =>
    service.call(friend, '/api/im/moment/publish', { content, images: [] });
  await publish('正在读的');
  await webKit.run(() => history.back());
  await webKit.tap('nav button', '发现');
  await shows(webKit, '正在读的');
  await webKit.run(() => document.querySelector('[data-testid=moments]')!.scrollTo(0, 310));
  const place = () =>
    webKit.run(async () => {
      // After the frame: what has grown above moves the list on before it is painted.
      await new Promise((resolve) =>
        requestAnimationFrame(() => requestAnimationFrame(() => setTimeout(resolve))),
      );
      const cards = [...document.querySelectorAll('article')];
      return cards.find((card) => card.textContent.includes('正在读的'))!.getBoundingClientRect().top;
    });
  const before = await place();
  const { moment_id } = (await publish('刚发的')) as { moment_id: string };
  await shows(webKit, '刚发的');
  expect(Math.abs((await place()) - before)).toBeLessThanOrEqual(1);
  await service.call(friend, '/api/im/moment/delete', { moment_id });
  await webKit.waitFor(() => !document.body.textContent.includes('刚发的'));
  expect(Math.abs((await place()) - before)).toBeLessThanOrEqual(1);
});
