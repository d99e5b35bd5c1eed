/*
 * Checks the writers and readers of group and user codes, partly against literal strings and
 * partly by feeding a written text back to its reader. The two tables at the end run a whole
 * scanned text through the top-level parsers, so they also pin down which form wins when a text
 * could be read in several ways.
 */
import { expect, test } from 'vitest';
import {
  buildGroupQrPayload,
  buildGroupShareInviteText,
  parseGroupIdFromShareText,
  parseGroupQrPayload,
} from './groupQrPayload';
import {
  buildUserQrPayload,
  buildUserShareInviteText,
  buildUserSharePasscode,
  parseUserIdFromShareText,
  parseUserQrPayload,
  userIdFromSharePasscode,
} from './userQrPayload';

/**
 * Exactly 32 hex digits, the length that a group pass-code must have. The mixed case shows that
 * the id comes back as it was written.
 */
const groupId = '0123456789abcdef0123456789ABCDEF';

test('codes are written so that every scanner app reads the same link', () => {
  expect(buildUserQrPayload('小明', 10086, 'zr12345678')).toBe(
    'corvane://user?id=10086&vemo=zr12345678&name=%E5%B0%8F%E6%98%8E',
  );
  expect(buildUserQrPayload(' ', 7, ' ')).toBe('corvane://user?id=7&vemo=7');
  expect(buildGroupQrPayload(' a1 ', "技术 交流群(1)'~")).toBe(
    'corvane://group?id=a1&name=%E6%8A%80%E6%9C%AF+%E4%BA%A4%E6%B5%81%E7%BE%A4%281%29%27~',
  );
});

test('a pass-code hides a user, and a text that names nobody opens nobody', () => {
  expect(buildUserSharePasscode(1)).toBe('0000B7E15A3C');
  expect(userIdFromSharePasscode(' $0000b7e15a3c$ ')).toBe(1);
  const shared = (id: number) => parseUserIdFromShareText(buildUserShareInviteText('', id, ''));
  // The large ids go beyond 32 bits and up to the last safe integer, which the reader must return
  // exactly. Both 0 and -3 are written as twelve zeros, which read as nobody.
  expect([1, 10086, 2 ** 31, 2 ** 53 - 1, 0, -3].map(shared)).toEqual([
    1,
    10086,
    2 ** 31,
    2 ** 53 - 1,
    undefined,
    undefined,
  ]);
  expect(parseGroupIdFromShareText(buildGroupShareInviteText(groupId, ''))).toBe(groupId);
  expect(buildGroupShareInviteText(groupId, ' ')).toContain('✨群聊✨邀请您加入群聊，澜朵下载：http');
  expect(buildUserShareInviteText('', 1, '')).toContain('$】✨好友✨邀请您加为好友，');
});

// The first row holds two ids, and the pass-code (5) beats the link (9). A null uid gives way to
// id, while 12.0 stays text and is refused. Five digits between dollar signs are too few for a
// user's pass-code, and 32 are too many.
test.each<[string, number | undefined]>([
  ['$00000B7E15A38$ corvane://user?id=9', 5],
  ['{"uid": "12"}', 12],
  ['{"t":"user","uid":null,"id":12}', 12],
  ['{"id": 12.0}', undefined],
  ['{"id": 9007199254740993}', undefined],
  ['CORVANE://USER?id=5', 5],
  ['brento://user?uid=5&uid=6', 6],
  ['corvane:user?id=%35', 5],
  ['https://any.example/U/7', 7],
  ['https://any.example/x/user/9', undefined],
  ['https://any.example/x?user_id=9', 9],
  ['https://any.example/x\n  corvane://user?id=8', 8],
  ['说明\ncorvane://user?id=8', undefined],
  ['https://bad host/?id=5', undefined],
  ['https://any.example:99999/?id=5', undefined],
  ['ftp://any.example/?id=5', undefined],
  ['corvane://user?id=-5', undefined],
  ['$12345$', undefined],
  [`$${groupId}$`, undefined],
])('the user in %j', (text, userId) => {
  expect(parseUserQrPayload(text)?.userId).toBe(userId);
});

// A bare id in JSON names no group unless t says so, because user codes use the same key.
test.each<[string, string | undefined]>([
  [`来玩 $${groupId}$ 呀`, groupId],
  [`$${groupId.slice(1)}$`, undefined],
  ['{"gid": 12}', '12'],
  ['{"t":"group","id":"a1"}', 'a1'],
  ['{"id":"a1"}', undefined],
  ['corvane://group?id=%20', undefined],
  ['https://any.example/group/a1', 'a1'],
  ['https://any.example/G/ab', 'ab'],
  ['https://any.example/x/group/a1', undefined],
  ['corvane://group?group_id=+a1+', 'a1'],
])('the group in %j', (text, id) => {
  expect(parseGroupQrPayload(text)?.groupId).toBe(id);
});
