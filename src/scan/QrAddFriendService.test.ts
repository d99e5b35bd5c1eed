/*
 * Checks what readCode makes of a text, then what QrAddFriendService does with it. The service
 * runs on fakes that write to the shared toasts and opened lists, which are emptied before each
 * test. The flags isOpen and hasGoneOn play a user who leaves or moves on while a scan is under
 * way.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { buildInviteCode } from '@/membership';
import { QrAddFriendService } from './QrAddFriendService';
import { type CodeMeaning, readCode } from './readCode';
import { buildUserQrPayload, buildUserShareInviteText } from './userQrPayload';

const groupId = '0123456789abcdef0123456789abcdef';

// Each row pairs a scanned text with its whole meaning. Near misses matter as much as hits: a
// payment with id=abc does not fall back to its uid, and a ticket ending in a plus sign is no
// ticket, so both stay plain text. A link inside a sentence loses the full-width stop after it,
// and a bare www address gains https.
test.each<[string, CodeMeaning]>([
  // The account ID of the first has the form of an invite code.
  [buildUserQrPayload('小明', 5, 'zr98765432'), { kind: 'user', userId: 5 }],
  [buildUserShareInviteText('', 5, ''), { kind: 'user', userId: 5 }],
  [`$${groupId}$ corvane://user?id=5`, { kind: 'group', groupId }],
  ['corvane://pay?id=5&amount=250&name=a', { kind: 'payment', uid: 5, fen: 250, name: 'a' }],
  ['corvane://pay?id=abc&uid=5', { kind: 'text', text: 'corvane://pay?id=abc&uid=5' }],
  ['corvane://pc_login?ticket=12345678', { kind: 'pc-login', ticket: '12345678' }],
  ['corvane://pc_login?ticket=1234567+', { kind: 'text', text: 'corvane://pc_login?ticket=1234567+' }],
  ['corvane://invite?id=5', { kind: 'invite', inviterId: 5 }],
  [`https://any.example/x?code=${buildInviteCode(5)}`, { kind: 'invite', inviterId: 5 }],
  ['快来 http://127.0.0.1:8002/i/5 。', { kind: 'invite', inviterId: 5 }],
  ['https://any.example/u/5', { kind: 'link', url: 'https://any.example/u/5' }],
  ['看 HTTPS://any.example/a。 好', { kind: 'link', url: 'HTTPS://any.example/a' }],
  ['www.any.example', { kind: 'link', url: 'https://www.any.example' }],
  ['corvane://foo', { kind: 'text', text: 'corvane://foo' }],
  ['{"a":1}', { kind: 'text', text: '{"a":1}' }],
])('%j', (text, meaning) => {
  expect(readCode(text)).toEqual(meaning);
});

let toasts: string[];
let opened: unknown[];
/**
 * Answers watchTopPage, which decides whether toasts are still shown; hasGoneOn answers watchTop,
 * which decides whether a page may still open.
 */
let isOpen: boolean;
let hasGoneOn: boolean;
const minor = 3;
/**
 * Shared by all tests here; beforeEach resets the refusal but not what the mocks answer.
 */
const invites = { savePending: vi.fn(async () => {}), applyAfterLogin: vi.fn(async () => true), refusal: '' };
const userCard = vi.fn(async (id: number): Promise<JsonMap> => ({ id, nickname: '陈屿', vemo_id: 'chen' }));

beforeEach(() => {
  toasts = [];
  opened = [];
  isOpen = true;
  hasGoneOn = false;
  invites.refusal = '';
});

/**
 * Builds a new service for each scan, so what carries over between two scans is the lists, flags
 * and mocks above. The user is 1 unless a test says otherwise.
 */
function scan(text: string, myUid = 1): Promise<boolean> {
  const service = new QrAddFriendService({
    nav: {
      open: (async (...page: unknown[]) => void opened.push(page)) as never,
      // The flag is read when the service asks, not when it starts to watch, so a test can set it
      // in between.
      watchTop: () => () => !hasGoneOn,
      watchTopPage: () => () => isOpen,
    },
    api: { userCard },
    session: { myUid },
    invites,
    links: { openInApp: async (url, isShown) => void (isShown?.() && opened.push(url)) },
    toast: (message) => toasts.push(message),
    // Tells the reason itself, as the service adds no toast of its own after a block.
    blockIfMinorMode: async (tell) => {
      if (myUid === minor) tell('不可使用');
      return myUid === minor;
    },
    showText: async (shown) => void opened.push(shown),
  });
  return service.openFromScan(text);
}

// Each row is refused with exactly one toast. User 3 scans the payment code of user 1, so the
// check for paying oneself passes and the minor check is what stops it.
test.each([
  [' ', 1, '无法识别的二维码'],
  ['corvane://user?id=1', 1, '这是你自己的二维码'],
  ['corvane://pay?id=1', 1, '不能向自己付款'],
  ['corvane://pay?id=1', minor, '不可使用'],
  ['corvane://invite?id=1', 1, '这是你自己的推广码'],
  ['corvane://pc_login?ticket=12345678', 0, '请先登录手机后再扫码登录电脑'],
])('%j opens nothing', async (text, myUid, toast) => {
  expect([await scan(text, myUid), toasts, opened]).toEqual([false, [toast], []]);
});

test('a payment shows the name that the service knows, whatever the code says', async () => {
  expect(await scan('corvane://pay?id=2&fen=500&name=%E9%93%B6%E8%A1%8C')).toBe(true);
  expect(opened).toEqual([
    ['wallet-qr-pay', { payeeUid: 2, name: '陈屿', avatar: '', accountId: 'chen', amountFen: 500 }],
  ]);
});

// The first scan opens one page and returns true. With hasGoneOn set, the second returns false,
// the count stays at 1 and nothing is told, since the user has merely moved on.
test.each(['corvane://user?id=2', 'corvane://pay?id=2', 'https://any.example/u/5'])(
  '%s opens nothing over what the user has gone on to',
  async (text) => {
    expect([await scan(text), opened.length]).toEqual([true, 1]);
    hasGoneOn = true;
    expect([await scan(text), opened.length, toasts]).toEqual([false, 1, []]);
  },
);

test('a failure is told only to whoever still looks', async () => {
  // Stays in force for later scans, because beforeEach does not restore userCard. A test added
  // below that needs a card has to set its own answer.
  userCard.mockRejectedValue(new Error('用户不存在'));
  expect([await scan('corvane://user?id=2'), toasts]).toEqual([false, ['用户不存在']]);
  isOpen = false;
  // The second failure adds no toast, so the list still holds just the first.
  expect([await scan('corvane://user?id=2'), toasts]).toEqual([false, ['用户不存在']]);
});

// Goes through the four outcomes in turn: bound, not bound without a reason, not bound with a
// reason, and signed out. The last scan uses uid 0, for which the inviter is only saved for later.
test('an inviter whom the service refuses is not called recorded', async () => {
  await scan('corvane://invite?id=2');
  invites.applyAfterLogin.mockResolvedValue(false);
  await scan('corvane://invite?id=2');
  invites.refusal = '已绑定邀请人，不可更改';
  await scan('corvane://invite?id=2');
  await scan('corvane://invite?id=2', 0);
  expect(toasts).toEqual([
    '已绑定邀请人',
    '邀请人已记录',
    '已绑定邀请人，不可更改',
    '已记录邀请人，注册或登录后生效',
  ]);
});
