import { expect, test } from 'vitest';
import type { JsonMap } from '@/base';
import { ChatMessage } from '@/service';
import { redPacketStatus, transferStatus } from './moneyMessages';

const me = 7;
const withContent = (content: JsonMap) => new ChatMessage({ content });

test.each<[JsonMap, mine: string, theirs: string]>([
  [{}, '', '领取红包'],
  [{ total: 5, claimed: 2 }, '已领取 2/5', '领取红包'],
  [{ claimer_uids: ['7'] }, '已领取', '已领取'],
  [{ my_claim_fen: 88 }, '已领取 ¥0.88', '已领取 ¥0.88'],
  [{ status: 'claimed' }, '已被领完', '已领完'],
  [{ status: 'claimed', claims: [{ uid: 7, fen: 150 }] }, '已被领完', '已领取 ¥1.50'],
  [{ status: 'expired', claimed_by_me: true }, '已过期', '已过期'],
])('a red packet %j', (content, mine, theirs) => {
  expect(redPacketStatus(withContent(content), true, me)).toBe(mine);
  expect(redPacketStatus(withContent(content), false, me)).toBe(theirs);
});

test('somebody else’s claim is not the user’s', () => {
  expect(withContent({ claimer_uids: [8], claims: [{ uid: 8, fen: 5 }] }).hasClaimed(me)).toBe(false);
});

test.each<[JsonMap, mine: string, theirs: string]>([
  [{}, '待对方收款', '请收款'],
  [{ note: '房租' }, '房租', '房租'],
  [{ status: 'received', note: '房租' }, '已被接收', '已收款'],
  [{ status: 'expired' }, '已退还', '已退还'],
])('a transfer %j', (content, mine, theirs) => {
  expect(transferStatus(withContent(content), true)).toBe(mine);
  expect(transferStatus(withContent(content), false)).toBe(theirs);
});
