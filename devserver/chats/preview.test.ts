/*
 * Runs a table of messages through `previewFor` and compares the line that comes back, to the
 * letter. A row holds the kind, the content, the viewer, the message's status and the expected
 * line.
 */
import { expect, it } from 'vitest';
import { previewFor } from './preview';

/**
 * Viewer 1 is the claimer, 2 the owner and 3 a bystander, which gives this one content three
 * lines.
 */
const claimed = { event: 'red_packet_claimed', claimer_uid: 1, owner_uid: 2 };

it.each([
  ['text', {}, 1, 'recalled', '[已撤回]'],
  ['text', { text: '好的 ' }, 1, 'sent', '好的 '],
  ['text', { text: '[名片]陈屿', user_card: { user_id: 2, nickname: ' 陈屿 ' } }, 1, 'sent', '[名片]陈屿'],
  ['user_card', { user_id: 2, nickname: '', username: 'chenyu' }, 1, 'sent', '[名片]chenyu'],
  ['file', {}, 1, 'sent', '[文件]文件'],
  ['location', { name: '', address: '文三路' }, 1, 'sent', '[位置]文三路'],
  ['moment_share', { nickname: '陈屿', content: '一\n二' }, 1, 'sent', '[澜朵圈]陈屿: 一 二'],
  ['red_packet', { status: 'claimed' }, 9, 'sent', '[红包]已被领完'],
  ['red_packet', { status: 'claimed' }, 1, 'sent', '[红包]已领完'],
  ['transfer', { amount: 5 }, 1, 'sent', '[转账]¥0.05'],
  ['call', { media: 'video', duration: 605 }, 1, 'sent', '[视频通话] 通话时长 10:05'],
  ['call', { status: 'busy' }, 1, 'sent', '[语音通话] 忙线未接听'],
  ['call', { status: 'missed' }, 9, 'sent', '[语音通话] 对方无应答'],
  ['call', { status: 'missed' }, 1, 'sent', '[语音通话] 未接听'],
  ['system', claimed, 1, 'sent', '[红包]你领取了红包'],
  ['system', claimed, 2, 'sent', '[红包]有人领取了你的红包'],
  ['system', claimed, 3, 'sent', '[红包]已领取'],
  ['system', { event: 'manage_mute_all', enabled: 1 }, 1, 'sent', '全体禁言已关闭'],
  ['system', { event: 'new' }, 1, 'sent', '[系统]'],
])('%s %j for %i (%s) reads %s', (msg_type, content, viewer, status, line) => {
  // The sender is 9 in all rows, so viewer 9 reads the sender's wording and viewer 1 the
  // receiver's.
  expect(previewFor({ from_uid: 9, msg_type, content, status }, viewer)).toBe(line);
});
