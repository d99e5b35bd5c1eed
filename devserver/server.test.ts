import { spawn } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { type Reply, startTestService, type TestService } from './testing';

const folder = mkdtempSync(join(tmpdir(), 'vemo-test-'));
const webDir = join(folder, 'dist');
let service: TestService;

beforeAll(async () => {
  mkdirSync(join(webDir, 'assets'), { recursive: true });
  writeFileSync(join(webDir, 'index.html'), '<!doctype html><title>app</title>');
  writeFileSync(join(webDir, 'assets/main-1a2b.js'), `// ${'long '.repeat(1000)}`);
  writeFileSync(join(folder, 'secret.txt'), 'secret');
  service = await startTestService({ webDir });
});
beforeEach(() => service.call('/__control/reset', {}));
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true });
});

describe('the interface', () => {
  it('refuses what it does not know, and callers it does not know', async () => {
    expect(await service.call('/api/im/nothing')).toEqual({ code: 404, msg: '接口不存在' });
    expect(await service.call('/api/user/info')).toMatchObject({ code: 332 });
    expect(await service.call('/api/user/info', undefined, 'made-up')).toMatchObject({ code: 332 });
  });

  it.each([
    '/api/user/info',
    '/api/im/vip/status',
    '/api/im/privacy/prefs',
    '/api/im/link/domain-blacklist',
    '/api/im/client/features',
    '/api/app/check-update?platform=android&version_code=1',
    '/api/im/wallet/ledger?limit=100',
    '/api/login/pcSession',
  ])('answers %s at every start', async (path) => {
    expect(await service.call(path, undefined, await service.signIn(1))).toMatchObject({ code: 200 });
  });

  it('compresses the lists of somebody with many chats, and no short answer', async () => {
    const token = await service.signIn(1);
    const encodingOf = async (path: string) =>
      (await fetch(service.url + path, { headers: { token } })).headers.get('content-encoding');
    expect(await encodingOf('/api/im/conversation/list')).toBe('gzip');
    expect(await encodingOf('/api/im/vip/status')).toBe(null);
  });
});

it.each([
  ['https://phishing.example/login', true],
  ['www.Fresh-Phishing.example./x?a=1', true],
  ['https://phishing.example.org', false],
  ['https://example.com/?next=phishing.example', false],
])('checks the link %s: %s', async (url, blocked) => {
  const token = await service.signIn(1);
  const path = `/api/im/link/check?url=${encodeURIComponent(url)}`;
  expect((await service.call(path, undefined, token)).data.blocked).toBe(blocked);
});

describe('the web app', () => {
  it('answers any page with the app and files with their own type and lifetime', async () => {
    const page = await fetch(`${service.url}/chat/p_1_2`);
    expect(await page.text()).toContain('<title>app');
    expect(page.headers.get('cache-control')).toBe('no-cache');
    const script = await fetch(`${service.url}/assets/main-1a2b.js`, {
      headers: { 'accept-encoding': 'gzip, br' },
    });
    expect(script.headers.get('content-type')).toMatch('text/javascript');
    expect(script.headers.get('content-encoding')).toBe('br');
    expect(script.headers.get('cache-control')).toMatch('immutable');
    expect(await script.text()).toMatch('long long');
    expect((await fetch(`${service.url}/assets/gone.js`)).status).toBe(404);
  });

  it.each(['/..%2fsecret.txt', '/%2e%2e%2fsecret.txt', '/api/static/..%2f..%2fpackage.json', '/%.js'])(
    'gives nothing outside its folder: %s',
    async (path) => {
      const response = await fetch(service.url + path);
      expect(response.status).toBe(404);
    },
  );
});

describe('uploads', () => {
  const png = Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAIAAAADCAIAAAA2iEnWAAAAD0lEQVR42mP4z8AARBAMABfuAv67oG7AAAAAAElFTkSuQmCC',
    'base64',
  );
  const upload = async (kind: string, bytes: Buffer, name: string, token?: string) => {
    const form = new FormData();
    form.set('file', new File([new Uint8Array(bytes)], name));
    form.set('dir', 'im');
    const headers = token ? { token } : undefined;
    const reply = await fetch(`${service.url}/api/upload/${kind}`, { method: 'POST', body: form, headers });
    return (await reply.json()) as Reply;
  };

  it('take a picture from somebody who still registers, and nothing else', async () => {
    const { data } = await upload('image', png, 'me.html');
    expect(data).toMatchObject({ width: 2, height: 3, size: png.length });
    expect(data.path).toMatch(/^uploads\/im\/[0-9a-f]+\.png$/);
    expect((await upload('image', png, 'other.png')).data.path).toBe(data.path);
    expect((await upload('image', Buffer.from('<script>'.repeat(9)), 'x.png')).code).toBe(400);
    expect((await upload('file', png, 'x.png')).code).toBe(332);
    expect((await upload('image', Buffer.concat([png, Buffer.alloc(6 * 1024 * 1024)]), 'x.png')).code).toBe(
      413,
    );
  });

  it('tell of a video what its file says, and nothing made up', async () => {
    const token = await service.signIn(1);
    const clip = readFileSync(new URL('static/samples/camp.webm', import.meta.url));
    const { data } = await upload('video', clip, 'camp.webm', token);
    expect(data).toMatchObject({ duration: 5, width: 640, height: 360, thumb: '', ext: 'webm' });
    expect((await fetch(service.url + data.url)).headers.get('content-type')).toBe('video/webm');
    const broken = await upload('video', clip.subarray(0, 50), 'camp.webm', token);
    expect(broken.data).toMatchObject({ duration: 0, width: 0, height: 0 });
  });

  it('are served in parts, and never as a page', async () => {
    const token = await service.signIn(1);
    const { data } = await upload('file', Buffer.from('0123456789'), 'evil.html', token);
    const get = (range: string) => fetch(service.url + data.url, { headers: { range } });
    const whole = await fetch(service.url + data.url);
    expect(whole.headers.get('content-type')).toBe('application/octet-stream');
    expect(whole.headers.get('content-disposition')).toBe('attachment');
    expect(whole.headers.get('x-content-type-options')).toBe('nosniff');
    expect(whole.headers.get('content-security-policy')).toContain('sandbox');
    expect(whole.headers.get('access-control-allow-origin')).toBe('*');
    const cases = [
      ['bytes=2-4', 206, '234'],
      ['bytes=-3', 206, '789'],
      ['bytes=7-', 206, '789'],
      ['bytes=20-', 416, ''],
    ] as const;
    for (const [range, status, text] of cases) {
      const part = await get(range);
      expect([part.status, await part.text()], range).toEqual([status, text]);
    }
  });
});

describe('the socket', () => {
  it('outlives a request whose address is none', async () => {
    const socket = connect(Number(new URL(service.url).port), '127.0.0.1');
    socket.write('GET // HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n');
    await new Promise((resolve) => socket.once('close', resolve));
    expect(await service.signIn(1)).toBeTruthy();
  });

  it('says why it refuses a token, and closes', async () => {
    const socket = await service.connect('made-up');
    expect((await socket.next('sys')).data.event).toBe('auth_failed');
    await socket.closed;
  });

  it('answers pings and ends a silent connection', async () => {
    const brief = await startTestService({ pingTimeoutMs: 150 });
    const socket = await brief.connect(await brief.signIn(1));
    socket.send('ping', { ts: 5 });
    await socket.next('pong');
    expect((await socket.next('sys')).data.event).toBe('timeout');
    await socket.closed;
    await brief.close();
  });
});

it('stops while a phone is connecting', async () => {
  const stopping = await startTestService();
  await stopping.call('/__control/rule', { path: '/ws', times: 1, delay_ms: 200 });
  const refused = expect(stopping.connect(await stopping.signIn(1))).rejects.toThrow();
  await new Promise((resolve) => setTimeout(resolve, 50));
  await stopping.close();
  await refused;
});

describe('the test controls', () => {
  it('push, drop, revoke, and decide how a path answers', async () => {
    const token = await service.signIn(1);
    const socket = await service.connect(token);
    await service.call('/__control/push', { uid: 1, packet: { type: 'friend.apply', data: { a: 1 } } });
    expect((await socket.next('friend.apply')).data).toEqual({ a: 1 });
    await service.call('/__control/drop', { uid: 1 });
    await socket.closed;

    const info = () => service.call('/api/user/info', undefined, token);
    await service.call('/__control/rule', { path: '/api/user/info', times: 2, code: 500, msg: '坏了' });
    expect([await info(), await info(), (await info()).code]).toEqual([
      { code: 500, msg: '坏了' },
      { code: 500, msg: '坏了' },
      200,
    ]);
    await service.call('/__control/rule', { path: '/api/user/info', times: 1, cut: true });
    await expect(info()).rejects.toThrow();
    await service.call('/__control/revoke', { uid: 1 });
    expect((await info()).code).toBe(332);

    const log = JSON.stringify((await service.call('/__control/log')).data);
    expect(log).toContain('/api/user/info');
    expect(log).not.toContain('demo1234');
    expect(log).not.toContain(token);
  });

  it('are closed to web pages, and absent in ordinary use', async () => {
    const fromPage = await fetch(`${service.url}/__control/reset`, { method: 'POST', body: '{}' });
    expect(fromPage.status).toBe(403);
    const ordinary = await startTestService({ testControls: false });
    expect((await fetch(`${ordinary.url}/__control/log`)).status).toBe(404);
    await ordinary.close();
  });
});

it('starts again on the data of a service that was killed, and shares them with no other', async () => {
  const dataDir = join(folder, 'data');
  const main = fileURLToPath(new URL('main.ts', import.meta.url));
  const child = spawn(process.execPath, ['--import', 'tsx', main], {
    env: { ...process.env, PORT: '0', DATA_DIR: dataDir },
  });
  const url = await new Promise<string>((resolve) => {
    child.stdout.on('data', (text) => {
      const found = /http:\S+/.exec(String(text));
      if (found) resolve(found[0]);
    });
  });
  const body = JSON.stringify({ scene: 'account', client: 6, username: 'demo1', password: 'demo1234' });
  const reply = await fetch(`${url}/api/login/check`, { method: 'POST', body });
  const { data } = (await reply.json()) as Reply;
  await expect(startTestService({ dataDir })).rejects.toThrow('Another service');

  const ended = new Promise((resolve) => child.once('exit', resolve));
  child.kill('SIGKILL');
  await ended;
  const next = await startTestService({ dataDir });
  expect((await next.call('/api/user/info', undefined, data.token)).data.id).toBe(1);
  await next.close();
});
