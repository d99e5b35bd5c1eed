/*
 * Runs the tips of system messages and recalls through one shared group viewer and checks the
 * exact words. Table rows become a ChatMessage, go to systemTipOf or recallTipOf, and come back as
 * a single string to compare. The recall table overrides the viewer's isGroup row by row, since a
 * private chat is worded differently.
 */
import { expect, test } from 'vitest';
import type { JsonMap } from '@/base';
import { ChatMessage } from '@/service';
import { recallTipOf, systemTipOf } from './systemTips';

/**
 * The viewer is uid 1. A uid missing here, such as 9, gets '对方', which recallTipOf takes for no
 * name at all, so those rows end in '管理员' or '有人'.
 */
const names: Record<number, string> = { 1: '我', 2: '林晓', 3: '大力' };
const viewer = { myUid: 1, isGroup: true, displayNameFor: (uid: number) => names[uid] ?? '对方' };

/** Names stand between brackets. */
const claim = (claimer_uid: number, owner_uid: number) => ({ claimer_uid, owner_uid });
// Rows with `enabled: 'true'` pin down that the string counts as off, and the row with 0 fen that
// the amount is left out.
test.each<[string, JsonMap, string]>([
  ['red_packet_claimed', claim(1, 1), '你领取了[我]的红包'],
  ['red_packet_claimed', claim(1, 2), '你领取了[林晓]的红包'],
  ['red_packet_claimed', claim(2, 1), '[林晓]领取了你的红包'],
  ['red_packet_claimed', claim(2, 3), '[林晓]领取了[大力]的红包'],
  ['transfer_received', { to_uid: 1, amount_fen: 0 }, '你已收款'],
  ['transfer_received', { to_uid: 1, amount_fen: 1234 }, '你已收款 ¥12.34'],
  ['transfer_received', { from_uid: 1, to_uid: 2, amount_fen: 5 }, '对方已收款 ¥0.05'],
  ['transfer_received', { from_uid: 2, to_uid: 3, amount_fen: 5 }, '转账已收款'],
  ['friend_greet_divider', { text: ' ' }, '以上是打招呼的消息'],
  ['group_created_notice', {}, '系统消息'],
  ['group_created_tutorial', { text: '查看教程' }, '[查看教程]'],
  ['manage_mute_all', { enabled: true, operator_uid: 1 }, '全体禁言已开启'],
  ['manage_mute_all', { enabled: 'true' }, '全体禁言已关闭'],
  ['manage_forbid_add', { enabled: true }, '[管理员]开启群成员禁止互加'],
  ['manage_owner_except', { operator_uid: 1 }, '[你]关闭群主例外'],
  ['manage_admin_except', { enabled: true, operator_name: '林晓' }, '[林晓]开启管理员例外'],
  ['manage_screenshot_tip', { enabled: true }, '“[群主]”开启了截屏提醒'],
  ['group_screenshot', { user_id: 1, name: '我' }, '“[你]”在聊天中截屏了'],
  ['private_screenshot', {}, '“[对方]”在聊天中截屏了'],
  ['member_mute_tip', { enabled: true, target_uid: 1 }, '[你]已被禁言'],
  ['member_mute_tip', { enabled: 'true', operator_uid: 1, target_name: '大力' }, '你解除禁言了[大力]'],
  ['member_mute_tip', { enabled: true, operator_uid: 2 }, '[成员]已被禁言'],
  ['group_member_join', { text: '大力加入了群聊' }, '大力加入了群聊'],
  ['something_new', {}, '系统消息'],
])('%s %j', (event, content, said) => {
  const message = new ChatMessage({ msgType: 'system', content: { ...content, event } });
  const { parts } = systemTipOf(message, viewer);
  expect(parts.map(({ text, isName }) => (isName ? `[${text}]` : text)).join('')).toBe(said);
});

// Either id is enough for a tap to open the money: the packet's own or that of the referenced
// message. With neither, `opens` stays undefined.
test('a money tip opens only what it names', () => {
  const opens = (content: JsonMap) =>
    systemTipOf(new ChatMessage({ content: { ...content, event: 'red_packet_claimed' } }), viewer).opens;
  expect([opens({}), opens({ packet_id: 7 }), opens({ ref_msg_id: 'm1' })]).toEqual([
    undefined,
    'money',
    'money',
  ]);
});

// Without `recall_by` the sender counts as the recaller. The last row shows that a bystander isn't
// told of a manager's part: '成员' appears just for the manager and for the author of the message.
test.each<[number, JsonMap, boolean, string]>([
  [1, {}, true, '你撤回了一条消息'],
  [2, { recall_by: 1, owner_recall: 1 }, true, '你撤回了一条成员消息'],
  [2, { recall_by: 2 }, false, '对方撤回了一条消息'],
  [1, { recall_by: 2, owner_recall: 'true' }, true, '林晓撤回了一条成员消息'],
  [1, { recall_by: 9, owner_recall: true }, true, '管理员撤回了一条成员消息'],
  [9, {}, true, '有人撤回了一条消息'],
  [3, { recall_by: 2, owner_recall: true }, true, '林晓撤回了一条消息'],
])('recalled, from %i, %j', (fromUid, content, isGroup, said) => {
  const message = new ChatMessage({ fromUid, status: 'recalled', content });
  expect(recallTipOf(message, { ...viewer, isGroup })).toBe(said);
});
