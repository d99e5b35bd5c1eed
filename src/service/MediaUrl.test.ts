/*
 * Checks which host a build talks to, and how the many forms of a media address become one address
 * and one cache key. The environment is stubbed before each test and restored after it, but
 * `MediaUrl.provider` remembers its results for the whole run. A value given to it under one
 * environment would therefore come back unchanged under another.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { AppConfig } from './AppConfig';
import { MediaUrl } from './MediaUrl';

const base = 'https://im.example.com';

beforeEach(() => {
  vi.stubEnv('VITE_RELEASE', '1');
  vi.stubEnv('VITE_SERVICE_HOST', 'im.example.com');
});
afterEach(() => {
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
});

describe('AppConfig', () => {
  // The addresses are worked out on each reading, so a stub takes effect at once. Outside a
  // release the page's own origin wins over port 8002.
  it('keeps a development build away from the live host', () => {
    expect([AppConfig.apiBase, AppConfig.wsBase]).toEqual([base, 'wss://im.example.com']);
    vi.stubEnv('VITE_RELEASE', '');
    expect([AppConfig.apiBase, AppConfig.wsBase]).toEqual(['http://127.0.0.1:8002', 'ws://127.0.0.1:8002']);
    vi.stubGlobal('location', { origin: 'http://127.0.0.1:9100' });
    expect([AppConfig.apiBase, AppConfig.wsBase]).toEqual(['http://127.0.0.1:9100', 'ws://127.0.0.1:9100']);
  });
});

describe('MediaUrl', () => {
  it.each([
    ['abc.png', `${base}/api/uploads/abc.png`],
    ['/abc.png', `${base}/api/uploads/abc.png`],
    [' uploads/im/a.png ', `${base}/api/uploads/im/a.png`],
    ['/uploads/im/a.png?x=1#f', `${base}/api/uploads/im/a.png?x=1#f`],
    ['/api/uploads/a.png', `${base}/api/uploads/a.png`],
    ['/api/static/emoji/1.png', `${base}/api/static/emoji/1.png`],
    ['/api/other/1.png', `${base}/api/other/1.png`],
    ['https://CDN.example.org/A b.png', 'https://CDN.example.org/A b.png'],
    ['http://192.168.1.5:8002/uploads/a.png?v=2', `${base}/api/uploads/a.png?v=2`],
    ['http://[::1]:8002/api/static/a.png', `${base}/api/static/a.png`],
    ['http://172.15.0.1/uploads/a.png', 'http://172.15.0.1/api/uploads/a.png'],
    ['http://172.31.0.1/x.png', `${base}/x.png`],
    [
      'https://cdn.example.org/api/uploads/api/uploads/api/uploads/a.png',
      'https://cdn.example.org/api/uploads/a.png',
    ],
    ['http://', ''],
    ['https:///uploads/a.png', ''],
    ['null', ''],
    ['undefined', ''],
    ['  ', ''],
    [null, ''],
  ])('resolves %j', (value, address) => {
    expect(MediaUrl.resolve(value)).toBe(address);
  });

  // Protocol and port come from the service too: https without a port becomes http on 8002.
  it('keeps the port of the development service', () => {
    vi.stubEnv('VITE_RELEASE', '');
    expect(MediaUrl.resolve('https://10.0.2.2/uploads/a.png')).toBe(
      'http://127.0.0.1:8002/api/uploads/a.png',
    );
  });

  it('gives one file one key, and no foreign host the entry of the service', () => {
    const own = MediaUrl.provider('uploads/a.png?v=1');
    expect(own).toEqual({ url: `${base}/api/uploads/a.png?v=1`, cacheKey: '/api/uploads/a.png?v=1' });
    expect(MediaUrl.provider('http://192.168.1.5:8002/uploads/a.png?v=1')).toEqual(own);
    // `cacheKey` ignores the host, so the two agree; `provider` puts the foreign origin in front,
    // which keeps their stored pictures apart.
    const foreign = 'https://evil.example.org/api/uploads/a.png?v=1';
    expect(MediaUrl.cacheKey(foreign)).toBe(own?.cacheKey);
    expect(MediaUrl.provider(foreign)?.cacheKey).toBe(foreign);
    expect(MediaUrl.provider('null')).toBeUndefined();
  });

  // A blank "path" counts as missing, so "url" is used.
  it('finds the address in the reply to an upload', () => {
    expect(MediaUrl.fromUpload({ path: ' ', url: 'uploads/a.png' })).toBe(`${base}/api/uploads/a.png`);
    expect(MediaUrl.fromUpload({})).toBe('');
  });
});
