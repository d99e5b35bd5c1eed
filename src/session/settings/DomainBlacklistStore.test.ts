import { describe, expect, it } from 'vitest';
import type { JsonMap } from '@/base';
import { endSession } from '../sessionResets';
import { DomainBlacklistStore } from './DomainBlacklistStore';

async function storeWith(data: JsonMap): Promise<DomainBlacklistStore> {
  const store = new DomainBlacklistStore({ linkDomainBlacklist: async () => data });
  await store.reload();
  return store;
}

describe('isBlockedUrl', () => {
  it.each([
    ['HTTPS://WWW.Evil.com:8443/path', 'https://evil.com', true],
    ['evil.com:80/path', 'https://www.evil.com/x', true],
    ['evil.com', 'https://a.b.evil.com', true],
    ['evil.com', 'https://evil.com./x', true],
    ['evil.com', 'https://user@EVIL.com:9', true],
    ['例子.com', 'https://xn--fsqu00a.com', true],
    ['evil.com', 'https://notevil.com', false],
    ['evil.com', 'https://evil.com.cn', false],
    ['evil.com', 'evil.com', false],
    ['www.com', 'https://other.com', false],
    ['www.com', 'https://www.com', true],
  ])('with %s listed, %s: %s', async (domain, url, isBlocked) => {
    expect((await storeWith({ domains: [domain] })).isBlockedUrl(url)).toBe(isBlocked);
  });
});

describe('DomainBlacklistStore', () => {
  it('explains a block with the texts of the domain, or else with the defaults', async () => {
    const store = await storeWith({
      domains: ['a.com', 'b.com'],
      items: [{ domain: 'a.com', title: '', reason: ' fraud ' }, { domain: 'c.com', title: 'c' }, 5],
      default_title: 'stopped',
    });
    expect(store.localBlockInfo('https://x.a.com/')).toEqual({
      blocked: true,
      display_host: 'x.a.com',
      page_title: 'stopped',
      message: 'fraud',
    });
    expect(store.isBlockedUrl('https://c.com')).toBe(false);
  });

  it('keeps the list when a reload fails, and drops a reply that comes after the session', async () => {
    let reply = async (): Promise<JsonMap> => ({ domains: ['a.com'] });
    const store = new DomainBlacklistStore({ linkDomainBlacklist: () => reply() });
    await store.reload();
    reply = async () => {
      throw new Error('offline');
    };
    await store.reload();
    expect(store.isBlockedUrl('https://a.com')).toBe(true);
    reply = async () => ({ domains: ['b.com'] });
    const late = store.reload();
    endSession('logout');
    store.resetSession();
    await late;
    expect(store.state).toMatchObject({ domains: [], loaded: false });
  });
});
