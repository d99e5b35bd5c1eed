/*
 * Drives `ApiClient` through a fake transport that hands out prepared replies and records the
 * requests. One half of the tests looks at what a reply turns into, as data or as an
 * `ApiException`; the other looks at the recorded URL, headers and body. The token comes from a
 * real `TokenStorage` over preferences in memory, so a test can change the session between
 * requests or in the middle of one.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { HttpFailure, localFile } from '@/platform';
import { FakeTransport, jsonReply, MemoryPreferences } from '@/platform/testing';
import { ApiClient } from './ApiClient';
import { ApiException } from './ApiException';
import { TokenStorage } from './TokenStorage';

/**
 * Has to equal `AppConfig.apiBase`, which gives this only outside a release build and where no
 * page was served over http.
 */
const base = 'http://127.0.0.1:8002';
let transport: FakeTransport;
let tokenStorage: TokenStorage;
let api: ApiClient;

beforeEach(() => {
  transport = new FakeTransport();
  tokenStorage = new TokenStorage(new MemoryPreferences({ im_token: 'a', im_user_id: 1 }));
  api = new ApiClient(transport, tokenStorage);
});

/**
 * Turns a rejection into its text, code included. A call that succeeds gives 'no failure', so it
 * can't pass for the expected error.
 */
const failure = (call: Promise<unknown>) => call.then(() => 'no failure', String);

describe('the envelope', () => {
  // A map with a code is an envelope, and missing data becomes null. A map without a code, or a
  // list, is the data itself.
  it.each([
    [{ code: 200, data: { a: 1 } }, { a: 1 }],
    [{ code: 200 }, null],
    [{ a: 1 }, { a: 1 }],
    [
      [1, 2],
      [1, 2],
    ],
  ])('opens %j', async (body, data) => {
    transport.next(jsonReply(body));
    expect(await api.get('/x')).toEqual(data);
  });

  // A null code becomes -1 and the message is kept. Codes such as '200' or 200.5 are no integers,
  // so the reply counts as unreadable and its content is ignored.
  it.each([
    [{ code: 500 }, 'ApiException(500): 请求失败'],
    [{ code: 500, msg: 12 }, 'ApiException(500): 12'],
    [{ code: null, msg: 'x' }, 'ApiException(-1): x'],
    [{ code: '200', data: {} }, 'ApiException(-1): 网络异常'],
    [{ code: 200.5 }, 'ApiException(-1): 网络异常'],
  ])('refuses %j', async (body, text) => {
    transport.next(jsonReply(body));
    expect(await failure(api.get('/x'))).toBe(text);
  });

  // The content type decides about parsing, so the 500 inside plain text is never taken for a
  // refusal.
  it('leaves text alone and keeps every digit of a long id', async () => {
    transport.next({ status: 200, contentType: 'text/plain', text: '{"code": 500}' });
    expect(await api.get('/x')).toBe('{"code": 500}');
    // The number is 2^53 + 1. A plain `number` would round it to 9007199254740992, so it has to
    // arrive as a bigint.
    const text = '{"code":200,"data":9007199254740993}';
    transport.next({ status: 200, contentType: 'application/json', text });
    expect(await api.get('/x')).toBe(9007199254740993n);
  });
});

// The status comes before the body: a 502 fails although its envelope says 200. HTML sent as JSON
// can't be decoded and gets the general message.
it.each([
  [
    new HttpFailure('timeout'),
    `连接服务器超时，请确认手机与电脑同一 WiFi，且已启动前台 API :8002（当前：${base}）`,
  ],
  [new HttpFailure('connection'), `无法连接服务器（${base}），请检查网络与后端服务`],
  [new HttpFailure('other', 'bad certificate'), 'bad certificate'],
  [new HttpFailure('other'), '网络异常'],
  [{ status: 200, contentType: 'application/json', text: '<html>' }, '网络异常'],
  [jsonReply({ code: 200 }, 502), '服务器返回异常状态 502'],
])('tells the user why no answer came: %o', async (answer, message) => {
  transport.next(answer);
  await expect(api.get('/x')).rejects.toMatchObject({ code: -1, message });
});

describe('the token', () => {
  it('is read for each request, and an empty one is not sent', async () => {
    transport.otherwise = jsonReply({ code: 200 });
    await api.get('/x');
    await tokenStorage.saveSession('b', 2, 'bob');
    await api.get('/x');
    await tokenStorage.saveSession('', 2, 'bob');
    await api.get('/x');
    expect(transport.requests.map(({ headers }) => headers.token)).toEqual(['a', 'b', undefined]);
    // The comparison above would also accept a header whose value is undefined; this one demands
    // that the key is absent.
    expect(transport.requests[2]?.headers).not.toHaveProperty('token');
  });

  it('ends the session when it is refused, unless another has taken its place', async () => {
    api.onUnauthorized = vi.fn();
    transport.next(jsonReply({ code: 332, msg: 'x' }));
    expect(await failure(api.get('/x'))).toBe('ApiException(332): x');
    expect(api.onUnauthorized).toHaveBeenCalledExactlyOnceWith();

    // The request leaves with token 'a', and 'b' is stored before the reply arrives. The two
    // differ, so `onUnauthorized` stays at one call, yet the caller still gets the 333.
    transport.next(async () => {
      await tokenStorage.saveSession('b', 2, 'bob');
      return jsonReply({ code: 333, msg: 'x' });
    });
    expect(await failure(api.get('/x'))).toBe('ApiException(333): x');
    expect(api.onUnauthorized).toHaveBeenCalledTimes(1);
  });

  // The URL is the base and the path joined as text. After a base without a slash, '@' would make
  // the base a user name, and '.' could lengthen the host name. The check comes before sending, so
  // no request is recorded.
  it.each(['https://evil.example.org/x', '@evil.example.org/x', '.evil.example.org'])(
    'never leaves for %s',
    async (path) => {
      await expect(api.get(path)).rejects.toBeInstanceOf(ApiException);
      expect(transport.requests).toEqual([]);
    },
  );
});

// Undefined drops a key from both query and body, while null is written out in the body. The id is
// 2^60 and must keep all its digits.
it('writes query and body, without the keys that have no value', async () => {
  transport.otherwise = jsonReply({ code: 200 });
  await api.get('/x', { keyword: 'a&b 中', limit: 5, before: undefined });
  await api.post('/x', { id: 2n ** 60n, peer: null, pinned: undefined });
  const [get, post] = transport.requests;
  expect(get?.url).toBe(`${base}/x?keyword=a%26b+%E4%B8%AD&limit=5`);
  expect(post?.body).toBe('{"id":1152921504606846976,"peer":null}');
  expect(post?.headers['Content-Type']).toBe('application/json');
});

// Both kinds of slash separate folders, so only 'a.m4a' remains of the first path. A name passed
// by the caller goes before the file's own, and a file without one is sent as 'file'.
it('uploads a file under its last name, and leaves the content type to the transport', async () => {
  transport.otherwise = jsonReply({ code: 200, data: { path: 'uploads/im/a' } });
  const blob = new Blob(['abc']);
  await api.uploadVoice(localFile(blob, 'C:\\notes\\a.m4a'));
  await api.uploadFile(localFile(blob, 'a.txt'), 'b.txt');
  expect(await api.uploadVideo(localFile(blob))).toEqual({ path: 'uploads/im/a' });
  const names = transport.requests.map(({ body, url, headers }) => {
    const form = body as FormData;
    // The headers hold the token alone. A JSON content type here would hide the form's boundary
    // from the service.
    expect([form.get('dir'), headers]).toEqual(['im', { token: 'a' }]);
    return [url.slice(base.length), (form.get('file') as File).name];
  });
  expect(names).toEqual([
    ['/api/upload/voice', 'a.m4a'],
    ['/api/upload/file', 'b.txt'],
    ['/api/upload/video', 'file'],
  ]);
});
