import { expect, test } from 'vitest';
import type { JsonMap } from '@/base';
import { ChatMessage } from '@/service';
import { callText } from './CallLine';
import { FileMessageBubble } from './FileMessageBubble';
import { formatFileSize } from './formatFileSize';
import { kindOf } from './messageKinds';
import { hasClaimed, redPacketStatus, transferStatus } from './moneyMessages';
import './ownKinds';

const me = 7;
const withContent = (content: JsonMap, msgType = 'text') => new ChatMessage({ msgType, content });

test.each<[JsonMap, mine: string, theirs: string]>([
  [{}, '语音通话', '语音通话'],
  [{ media: 'video', status: 'odd', duration: 5 }, '视频通话', '视频通话'],
  [{ duration: 3725 }, '通话时长 62:05', '通话时长 62:05'],
  [{ status: 'cancelled' }, '已取消', '对方已取消'],
  [{ status: 'rejected' }, '对方已拒绝', '已拒绝'],
  [{ status: 'missed' }, '对方无应答', '未接听'],
])('a call %j', (content, mine, theirs) => {
  expect(callText(withContent(content), true)).toBe(mine);
  expect(callText(withContent(content), false)).toBe(theirs);
});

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
  expect(hasClaimed(withContent({ claimer_uids: [8], claims: [{ uid: 8, fen: 5 }] }), me)).toBe(false);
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

test.each([
  ['Report.PDF', '', 'pdf'],
  ['Report.PDF', ' .Docx', 'docx'],
  ['a.', '', ''],
  ['plain', '', ''],
])('the extension of "%s" with "%s" stated is "%s"', (name, stated, ext) => {
  expect(FileMessageBubble.extOf(name, stated)).toBe(ext);
});

test('sizes read as people write them', () => {
  expect([0, 1023, 1024, 1_048_576].map(formatFileSize)).toEqual(['', '1023 B', '1.0 KB', '1.0 MB']);
});

test('a card may travel in a text, and a kind without a bubble is one', () => {
  const card = { user_card: { user_id: 3 } };
  expect(kindOf(withContent(card))).toBe(kindOf(withContent({}, 'user_card')));
  expect(kindOf(withContent(card, 'file'))).toBe(kindOf(withContent({}, 'file')));
  expect(kindOf(withContent({}, 'from the future'))).toBe(kindOf(withContent({})));
});
