import { expect, test } from 'vitest';
import type { JsonMap } from '@/base';
import { settle } from '@/base/testing';
import type { ParamsOf } from '@/nav';
import { FakeHostBridge } from '@/platform/testing';
import { DomainBlacklistStore } from '@/session';
import { HostWebViews } from './HostWebViews';
import { VemoInAppBrowserPageState } from './VemoInAppBrowserPageState';

async function visit(page: Partial<ParamsOf<'browser'>>, check: JsonMap = { blocked: false }, pages = 1) {
  const host = new FakeHostBridge(
    {
      'host/web_view': {
        open: () => {},
        decide: () => {},
        close: () => {},
        goBack: () => --pages > 0,
      },
    },
    ['host/web_view/events'],
  );
  const blockedDomains = new DomainBlacklistStore({
    linkDomainBlacklist: async () => ({ domains: ['bad.cn'], items: [{ domain: 'bad.cn', reason: '诈骗' }] }),
  });
  await blockedDomains.reload();
  const opener = {
    resolveBlock: async () => check,
    isBlockedResult: (info: JsonMap) => info.blocked === true,
  };
  const browser = new VemoInAppBrowserPageState(
    { url: 'https://a.cn/x', title: '网页', ...page },
    { opener, blockedDomains, webViews: new HostWebViews(host) },
  );
  const before = browser.state;
  browser.enter();
  await settle();
  const tell = (
    event:
      | { type: 'request'; request: number; url: string }
      | { type: 'finished'; url: string; title: string | null },
  ) => host.emit('host/web_view/events', { view: 1, ...event });
  const calls = (method: string) => host.calls.filter((call) => call.method === method);
  return { browser, before, tell, calls };
}

test('the bar follows the page, which falls back to its host for a title', async () => {
  const { browser, before, tell } = await visit({});
  expect(before).toMatchObject({ view: 'checking', title: '网页', host: 'a.cn' });
  tell({ type: 'finished', url: 'https://b.cn/y', title: ' 新闻 ' });
  expect(browser.state).toMatchObject({
    view: 'host',
    title: '新闻',
    host: 'b.cn',
    address: 'https://b.cn/y',
  });
  tell({ type: 'finished', url: 'https://c.cn', title: null });
  expect(browser.state.title).toBe('c.cn');
});

test('links inside the page lead neither to other apps nor to blocked pages', async () => {
  const { browser, tell, calls } = await visit({});
  const urls = ['https://b.cn', 'tel:123', 'javascript:alert(1)', 'https://x.bad.cn/y'];
  for (const [request, url] of urls.entries()) tell({ type: 'request', request, url });
  expect(calls('decide').map(({ argument }) => (argument as { isAllowed: boolean }).isAllowed)).toEqual([
    true,
    false,
    false,
    false,
  ]);
  expect(browser.state).toMatchObject({
    view: 'blocked',
    title: '已停止访问该网页',
    message: '诈骗',
    host: 'x.bad.cn',
  });
  expect(calls('close')).toHaveLength(1);
});

test.each<[string, Partial<ParamsOf<'browser'>>, JsonMap | undefined, object]>([
  ['an empty address', { url: ' ' }, undefined, { view: 'invalid', title: '网页' }],
  ['another scheme', { url: 'ftp://a.cn' }, undefined, { view: 'invalid' }],
  ['a listed domain', { url: 'https://bad.cn' }, undefined, { view: 'blocked', message: '诈骗' }],
  [
    "the service's refusal",
    {},
    { blocked: true, page_title: ' 停 ', display_host: 'shown.cn' },
    { view: 'blocked', title: '停', host: 'shown.cn', message: expect.stringContaining('安全风险') },
  ],
  [
    'a refusal known before',
    { blocked: true, blockedMessage: '因为' },
    undefined,
    { view: 'blocked', title: '已停止访问该网页', message: '因为', host: 'a.cn' },
  ],
])('%s loads nothing', async (_what, page, check, state) => {
  const { browser, calls } = await visit(page, check);
  expect(browser.state).toMatchObject(state);
  expect(calls('open')).toHaveLength(0);
});

test('back goes through the visited pages before it closes', async () => {
  const { browser } = await visit({}, undefined, 2);
  expect(await browser.goBack()).toBe(true);
  expect(await browser.goBack()).toBe(false);
});
