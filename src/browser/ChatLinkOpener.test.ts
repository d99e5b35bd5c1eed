import { expect, test, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { FakeClock } from '@/base/testing';
import { LinkOpener } from './ChatLinkOpener';

function setUp(reply: JsonMap | Error | Promise<JsonMap>) {
  const open = vi.fn(async () => undefined);
  const clock = new FakeClock();
  const api = {
    linkDomainCheck: async () => {
      if (reply instanceof Error) throw reply;
      return reply;
    },
  };
  const blockedDomains = {
    ensureLoaded: async () => {},
    isBlockedUrl: (url: string) => url.includes('bad.cn'),
    localBlockInfo: () => ({
      blocked: true as const,
      page_title: '本地',
      message: '',
      display_host: 'bad.cn',
    }),
  };
  return { open, clock, opener: new LinkOpener(api, blockedDomains, clock, open as never) };
}

test.each([
  ['https://a.cn/b。', 'https://a.cn/b'],
  ['https://a.cn/b(c).', 'https://a.cn/b(c)'],
  [' WWW.A.cn）', 'https://WWW.A.cn'],
  ['ftp://a.cn', undefined],
  ['javascript:alert(1)', undefined],
  ['你好', undefined],
  ['', undefined],
])('"%s" opens %s', async (text, url) => {
  const { open, opener } = setUp({ blocked: false });
  await opener.openInApp(text);
  expect(open.mock.calls).toEqual(url ? [['browser', { url, title: '网页' }]] : []);
});

test.each([
  ['the service', 'https://a.cn', { blocked: 1, page_title: '停' }, '停'],
  ['the device although the service lets it pass', 'https://bad.cn', { blocked: 'false' }, '本地'],
  ['the device while the service is away', 'https://bad.cn', new Error('offline'), '本地'],
])('%s blocks a page', async (_who, url, reply, blockedTitle) => {
  const { open, opener } = setUp(reply);
  await opener.openInApp(url);
  expect(open).toHaveBeenCalledWith('browser', expect.objectContaining({ url, blocked: true, blockedTitle }));
});

test('nothing opens once the asking screen has gone', async () => {
  const { open, opener } = setUp({ blocked: false });
  await opener.openInApp('https://a.cn', () => false);
  expect(open).not.toHaveBeenCalled();
});

test('taps during the checks open one page, that of the last link, also when a check never ends', async () => {
  const { open, clock, opener } = setUp(new Promise<JsonMap>(() => {}));
  void opener.openInApp('https://a.cn');
  void opener.openInApp('https://bad.cn', () => false);
  void opener.openInApp('https://bad.cn.');
  await clock.advance(5000);
  expect(open.mock.calls).toEqual([
    ['browser', expect.objectContaining({ url: 'https://bad.cn', blocked: true })],
  ]);
  void opener.openInApp('https://a.cn');
  await clock.advance(5000);
  expect(open).toHaveBeenLastCalledWith('browser', { url: 'https://a.cn', title: '网页' });
});
