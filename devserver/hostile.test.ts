import { readdirSync } from 'node:fs';
import { request as httpRequest } from 'node:http';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { Hono } from 'hono';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { startSignIn } from './accounts/signIns';
import { readFrame } from './door';
import { collect, families } from './families';
import { claimingJpeg, claimingMp4, formOf, formType } from './files/testing';
import { addOutsideMaps } from './maps/outsideMaps';
import type { JsonMap, Operation } from './Service';
import { sampleGroupId } from './samples/groupTalks';
import { type Reply, signedIn, startTestService, type TestService } from './testing';

/** Who asks. What the requests name belongs to the last one and to user 2, a friend. */
const [nobody, stranger, friend] = [0, 19, 1];

/** What each key may hold, one after the other, in requests that are ordinary otherwise. */
const hostile = [
  '😀'.repeat(9999),
  '\0\ud800"\'\\%_;[*',
  '1e30',
  -1,
  Number.MAX_SAFE_INTEGER,
  { user_id: {}, text: [], items: [null, {}], phone: [], mute_all: 'x', url: 'x', lat: 1e15, lng: -1 },
  [null, '1e30', {}, [[]], true, ...Array.from({ length: 3000 }, (_, id) => id)],
];

/** No request at all, for any operation. */
const malformed = [
  '['.repeat(100_000),
  `{"text":"Z${'\u0301'.repeat(30_000)}"}`,
  `{"user_id":1e999}`,
  `{"user_ids":[${'1,'.repeat(20_000)}1]}`,
  'null',
  '{',
];

const ordinary: Record<string, unknown> = {
  group_id: sampleGroupId('hiking'),
  conversation_id: 'p_1_2',
  name: '林小满',
  nickname: '满',
  content: '好',
  user_id: 2,
  to_uid: 2,
  peer_uid: 2,
  friend_id: 2,
  target_user_id: 2,
  target_type: 'user',
  target_id: 2,
  member_ids: [2],
  friend_ids: [2],
  visible_uids: [2],
  contacts: [{ phone: '13800000002', name: '屿' }],
  msg_ids: ['1'],
  msg_id: '1',
  msg_type: 'text',
  status: 'read',
  call_id: 'a',
  comment_id: 1,
  moment_id: 1,
  password: '123456',
  amount_fen: 100,
  pay_channel: 'alipay',
  plan: 'month',
  mobile: '13800000021',
  phone: '13800000021',
  country_code: '+86',
  scene: 101,
  id_card: '11010119900307803X',
  field: 'sign',
  value: '好',
  settings: { mute_all: true },
  mute: true,
  role: 'admin',
  action: 'accept',
  task_type: 'send_message',
  task_id: 1,
  execute_at: Math.floor(Date.now() / 1000) + 3600,
  reason: '诈骗',
  apply_id: 3,
  report_id: 1,
  fav_id: 1,
  card_id: 1,
  bank_card: '6222021234567890128',
  category: '其他',
  emoji: '👍',
  lat: '30',
  lng: '120',
  radius: '100',
  x: '1',
  y: '1',
  z: '16',
  key: 'a',
  size: '99*99',
  center: '30,120',
  latitude: '30',
  longitude: '120',
  lon: '120',
  position: '120,30',
  url: 'https://a.example',
};
/** Where a key means something else than elsewhere, or every key counts. */
const special: Record<string, Record<string, unknown>> = {
  'POST /api/im/chat/send': { ...ordinary, content: { text: '好' } },
  'POST /api/im/favorite/add': { ...ordinary, content: { text: '好' } },
  'chat.send': { ...ordinary, content: { text: '好' } },
  'POST /api/im/group/profile': {
    group_id: ordinary.group_id,
    name: '满',
    notice: '好',
    checkin_enabled: true,
  },
  'POST /api/im/privacy/prefs': { need_verify: true, moments_range: 'all' },
};
const ordinaryFor = (name: string) => special[name] ?? ordinary;

let service: TestService;
let watch: Worker;
const errors = vi.spyOn(console, 'error').mockImplementation(() => {});

beforeAll(async () => {
  service = await startTestService();
  const owner = await signedIn(service, 1);
  await owner.api('group/schedule/create', ordinary);
  await owner.api('report', { ...ordinary, msg_ids: [] });
  // Passwords take their time.
  service.service.db.run('UPDATE wallets SET password_free = 1 WHERE uid = ?', [friend]);
  // A service that never answers again would keep this process from ending too.
  watch = new Worker(
    `setTimeout(() => {
      require('node:fs').writeSync(2, 'The service no longer answers: see hostile.test.ts\\n');
      process.kill(process.pid, 'SIGKILL');
    }, 600_000)`,
    { eval: true },
  );
});
afterAll(async () => {
  await watch.terminate();
  await service.close();
});

/** The keys that an operation reads of an ordinary request. */
async function keysOf(name: string, operation: Operation): Promise<string[]> {
  const keys = new Set<string>();
  const note = (request: Record<string, unknown>, key: string | symbol) => {
    keys.add(String(key));
    return request[String(key)];
  };
  const input = new Proxy(ordinaryFor(name), {
    get: note,
    has: (request, key) => note(request, key) !== undefined,
  });
  const call = { service: service.service, uid: friend, token: '', reply: () => {}, pushElsewhere: () => {} };
  try {
    await operation({ ...call, input: input as JsonMap });
  } catch {
    // What it has read by then is what counts.
  }
  return [...keys];
}

/** Sends hostile requests to each operation, every time to the same data. */
async function attack(
  operations: Iterable<[string, Operation]>,
  work: (name: string, requests: Record<'all' | 'single', Record<string, unknown>[]>) => Promise<void>,
) {
  const { db } = service.service;
  for (const [name, operation] of operations) {
    db.exec('BEGIN');
    const keys = await keysOf(name, operation);
    const all = hostile.map((value) => Object.fromEntries(keys.map((key) => [key, value])));
    const ordinary = ordinaryFor(name);
    const single = keys.flatMap((key) => hostile.map((value) => ({ ...ordinary, [key]: value })));
    await work(name, { all, single }).finally(() => db.exec('ROLLBACK'));
  }
  expect(errors.mock.calls).toEqual([]);
}

/**
 * Whether the service works on it for more than a second. What took longer may have waited for the machine, so it is
 * done again, and the time counted that the process had.
 */
async function isSlow(work: () => Promise<unknown>): Promise<boolean> {
  const startedAt = performance.now();
  await work();
  if (performance.now() - startedAt < 1000) return false;
  const before = process.cpuUsage();
  await work();
  const { user, system } = process.cpuUsage(before);
  return user + system > 1e6;
}

const signIn = (uid: number) => (uid ? startSignIn(service.service, uid, 6) : '');

/** Gives the code of the answer, or its HTTP status where an answer has no code of its own. */
async function ask(name: string, token: string, request: Record<string, unknown> | string): Promise<number> {
  const [method, path] = name.split(' ');
  const isRead = method === 'GET' && typeof request === 'object';
  const query = isRead ? `?${new URLSearchParams(textsOf(request))}` : '';
  const body = isRead ? undefined : typeof request === 'string' ? request : JSON.stringify(request);
  const response = await service.ask(path + query, { method, headers: { token }, body });
  const text = await response.text();
  return (text.startsWith('{') && JSON.parse(text).code) || response.status;
}

/** What an address can carry. */
function textsOf(request: Record<string, unknown>): [string, string][] {
  return Object.entries(request).map(([key, value]) => [
    key,
    (typeof value === 'object' ? JSON.stringify(value) : String(value)).slice(0, 1000),
  ]);
}

const mapKeys = 'x y z center size key latitude longitude lat lon position name'.split(' ');
const readMapKeys: Operation = ({ input }) => void mapKeys.map((key) => input[key]);

it('answers whatever anybody sends to any operation, and others meanwhile', async () => {
  const maps = new Hono();
  addOutsideMaps(maps);
  const operations = new Map([
    ...collect(families, 'operations', 'openOperations'),
    ...maps.routes.map(({ method, path }): [string, Operation] => [`${method} ${path}`, readMapKeys]),
  ]);
  const other = await service.signIn(5);
  const wrong: unknown[] = [];
  await attack(operations, async (name, { all, single }) => {
    const send = async (token: string, request: Record<string, unknown> | string) => {
      let code = 0;
      const slow = await isSlow(async () => {
        code = await ask(name, token, request);
      });
      if (code >= 500 || slow) wrong.push({ name, request, code, slow });
    };
    for (const uid of [nobody, stranger]) {
      const token = signIn(uid);
      for (const request of all) await send(token, request);
    }
    const token = signIn(friend);
    const requests = [...single, ...(name.startsWith('POST') ? malformed : [])];
    for (const request of requests) await send(token, request);
    const [, { code }] = await Promise.all([
      send(token, single[0] ?? {}),
      service.call('/api/user/info', undefined, other),
    ]);
    expect(code).toBe(200);
  });
  expect(wrong).toEqual([]);
}, 240_000);

it('answers whatever anybody writes to a socket', async () => {
  const wrong: unknown[] = [];
  for (const uid of [stranger, friend]) {
    const socket = await service.connect(signIn(uid));
    const send = async (frame: string) => {
      const slow = await isSlow(async () => {
        socket.write(frame);
        socket.send('ping', {});
        await socket.next('pong');
      });
      const failed = socket.packets.splice(0).filter(({ code = 0 }) => code >= 500);
      if (failed.length || slow) wrong.push({ frame, failed, slow });
    };
    await attack(collect(families, 'packets'), async (type, { all, single }) => {
      for (const data of [...all, ...single]) await send(JSON.stringify({ type, data }));
      for (const data of malformed) await send(`{"type":"${type}","data":${data}}`);
    });
    for (const data of malformed) await send(`{"type":"ping","data":{"ts":${data}}}`);
  }
  expect(wrong).toEqual([]);
}, 120_000);

it.each([
  ['longer than anybody writes', '内容过长', `"${'长'.repeat(20_001)}"`],
  ['too deep', '参数错误', `${'['.repeat(1000)}{"client_msg_id":"other"}${']'.repeat(1000)}`],
  ['larger than a packet', '内容过长', `"${'a\\"'.repeat(1_000_000)}"`],
  ['a number that no longer is the one sent', '参数错误', '9007199254740993'],
  ['a list longer than anybody has', '内容过多', `[${'1,'.repeat(10_000)}1]`],
  [
    'a map larger than anybody has',
    '内容过多',
    `{${Array.from({ length: 10_001 }, (_, key) => `"${key}":1`)}}`,
  ],
])('refuses a message that is %s by itself, and the link goes on', async (_, msg, text) => {
  const socket = await service.connect(signIn(friend));
  socket.write(
    `{"type":"chat.send","data":{"to_uid":2,"msg_type":"text","content":{"text":${text}},"client_msg_id":"mine"}}`,
  );
  expect(await socket.next('sys')).toMatchObject({
    msg,
    data: { event: 'chat_send_failed', client_msg_id: 'mine' },
  });
  socket.send('chat.send', { to_uid: 2, msg_type: 'text', content: { text: '好' }, client_msg_id: 'next' });
  expect((await socket.next('chat.sent')).data.client_msg_id).toBe('next');
});

it('keeps no more of a refused packet than an ordinary one has', async () => {
  const ids = Array.from({ length: 20_000 }, (_, key) => `"k${key}_id":"1"`);
  const read = readFrame(`{"type":"chat.send","data":{"client_msg_id":"mine",${ids}}}`);
  expect(read).toMatchObject({ packet: { type: 'chat.send', data: { client_msg_id: 'mine' } }, refusal: {} });
  expect(Object.keys(read!.packet.data).length).toBeLessThan(200);
});

it.each(['10*999', '01*999', '00*999', '00*00'])('draws a map of the size %s within bounds', async (size) => {
  const response = await service.ask(`/api/maps/ws/staticmap/v2/?center=30,120&size=${size}&key=a`);
  expect(Number(/height="([^"]+)"/.exec(await response.text())?.[1])).toBeLessThan(1000);
});

const unfinishedFiles = () => readdirSync(join(service.service.dataDir, 'unfinished'));
const file = formOf(Buffer.from('words'));
const broken = { code: 400, msg: '请求格式错误' };

it.each<[string, string, Buffer | string, object, string?]>([
  [
    'a long boundary',
    'image',
    '-'.repeat(50_000),
    broken,
    `multipart/form-data; boundary=${'-'.repeat(8001)}`,
  ],
  ['no form', 'image', 'a&'.repeat(50_000), broken, 'application/x-www-form-urlencoded'],
  ['empty parts without end', 'file', `${'--b\r\n\r\n\r\n'.repeat(5000)}${file}`, broken],
  ['a header without end', 'file', `--b\r\nx: ${'a'.repeat(2_000_000)}\r\n\r\n\r\n${file}`, broken],
  ['a form that ends within its file', 'file', file.subarray(0, -12), broken],
  ['boundaries behind the last one', 'file', '--b--\r\n--b\r\n--b\r\n--b', { code: 400 }],
  ['no file', 'file', '--b--\r\n', { msg: '请选择文件' }],
  ['an empty file', 'file', formOf(Buffer.alloc(0)), { msg: '文件为空，无法发送' }],
  [
    'a file that is too large',
    'voice',
    formOf(Buffer.alloc(21 * 1024 * 1024)),
    { code: 413, msg: '文件过大' },
  ],
  [
    'Exif entries that are not there',
    'image',
    formOf(claimingJpeg(200_000)),
    { data: { width: 40, height: 30 } },
  ],
  ['samples that are not there', 'video', formOf(claimingMp4()), { data: { duration: 0, width: 0 } }],
])(
  'answers an upload with %s, and leaves nothing unfinished',
  async (_, kind, body, answer, type = formType) => {
    const headers = { token: signIn(friend), 'content-type': type };
    const response = await fetch(`${service.url}/api/upload/${kind}`, { method: 'POST', headers, body });
    expect((await response.json()) as Reply).toMatchObject(answer);
    expect([unfinishedFiles(), errors.mock.calls]).toEqual([[], []]);
  },
);

it('writes an upload while it arrives, and removes one that is cut off', async () => {
  const headers = { token: signIn(friend), 'content-type': formType };
  const request = httpRequest(`${service.url}/api/upload/file`, { method: 'POST', headers });
  request.on('error', () => {}).write(formOf(Buffer.alloc(100_000)).subarray(0, 90_000));
  await expect.poll(unfinishedFiles, { timeout: 30_000 }).toHaveLength(1);
  request.destroy();
  await expect.poll(unfinishedFiles, { timeout: 30_000 }).toEqual([]);
  expect(errors.mock.calls).toEqual([]);
});

it('ends only the link that carries more than a frame may hold', async () => {
  const [one, other] = [await service.connect(signIn(friend)), await service.connect(signIn(stranger))];
  one.write('a'.repeat(9_000_000));
  await one.closed;
  other.send('ping', {});
  await other.next('pong');
});

it('tells of screenshots once a minute, and only for those who may write', async () => {
  const [one, two] = [await signedIn(service, 6), await signedIn(service, 7)];
  const report = () => two.refused('conversation/screenshot_report', { peer_uid: 6, name: '别人' });
  await one.api('conversation/open', { peer_uid: 7 });
  await two.api('conversation/open', { peer_uid: 6 });
  expect((await report()).data).toEqual({ reported: true });
  expect((await report()).data).toEqual({ reported: false });
  const [tip] = (await one.api('message/history?peer_uid=7')).list.slice(-1);
  expect(tip.content).toMatchObject({ event: 'private_screenshot', name: '沈知夏' });
  service.service.clockOffsetMs = 61_000;
  expect((await report()).data).toEqual({ reported: true });
  service.service.clockOffsetMs = 122_000;
  await one.api('friend/black', { friend_id: 7 });
  expect((await report()).code).toBe(400);
  service.service.clockOffsetMs = 0;
});

it('schedules nothing for times that no calendar has, and shows what was stored for them', async () => {
  const owner = await signedIn(service, 1);
  const task = { ...ordinary, execute_at: Number.MAX_SAFE_INTEGER };
  expect((await owner.refused('group/schedule/create', task)).code).toBe(400);
  service.service.db.run('UPDATE group_tasks SET execute_at = ?', [BigInt(task.execute_at) * 1000n]);
  const [stored] = await owner.api(`group/schedule/list?group_id=${ordinary.group_id}`);
  expect(new Date(stored.execute_at).getTime()).toBeGreaterThan(Date.now());
  await owner.api('group/schedule/cancel', { task_id: stored.task_id });
});
