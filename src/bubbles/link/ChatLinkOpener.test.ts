/*
 * Tests how LinkOpener turns a text into a visit to the 'browser' page, with fakes for the domain
 * check, the device's list and the navigation.
 */
import { expect, test, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { LinkOpener } from './ChatLinkOpener';

/**
 * `reply` is what the service answers, and an Error makes its call fail. The device's list blocks
 * whatever contains "bad.cn", so each test chooses by its address whether the device objects.
 */
function setUp(reply: JsonMap | Error) {
  const open = vi.fn(async () => undefined);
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
  return { open, opener: new LinkOpener(api, blockedDomains, open as never) };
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

// The title tells who blocked the page: '停' comes from the service's reply, '本地' from the device's
// own information.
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
