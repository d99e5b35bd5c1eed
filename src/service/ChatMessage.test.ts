import { describe, expect, it, test } from 'vitest';
import type { JsonMap } from '@/base';
import { ChatMessage } from './ChatMessage';

const of = (msgType: string, content: JsonMap, rest: JsonMap = {}) =>
  ChatMessage.fromJson({ msg_type: msgType, from_uid: 1, content, ...rest });

describe('reading', () => {
  it('takes what the service sends in other forms', () => {
    const message = ChatMessage.fromJson({ msg_id: 12, from_uid: '7', content: 'hi' });
    expect(message).toMatchObject({ msgId: '12', fromUid: 7, content: { text: 'hi' }, msgType: 'text' });
    expect(ChatMessage.fromJson({}).previewText).toBe('');
  });

  it('counts each reader once and keeps a higher count of the service', () => {
    const read = { read_uids: [3, '3', 0, -1, 'x', 5], visible_uids: [7, 7] };
    expect(ChatMessage.fromJson(read)).toMatchObject({ readUids: [3, 5], readCount: 2, visibleUids: [7, 7] });
    expect(ChatMessage.fromJson({ ...read, read_count: 9 }).readCount).toBe(9);
  });

  it('survives its own JSON form', () => {
    const message = of('image', { url: 'a' }, { read_uids: [3], receiver_count: 4, visible_uids: [1, 3] });
    expect(ChatMessage.fromJson(message.toJson())).toEqual(message);
    expect(Object.keys(of('text', {}).toJson())).not.toContain('read_count');
  });
});

test('a restricted message is hidden from others and from nobody in particular', () => {
  const message = ChatMessage.fromJson({ visible_uids: [7] });
  expect([7, 8, 0].map((uid) => message.isVisibleTo(uid))).toEqual([true, false, false]);
});

test('a claim is found by user id', () => {
  const message = of('red_packet', { claims: [{ uid: '7', fen: '88' }] });
  expect([7, 8, 0].map((uid) => message.myClaimFen(uid))).toEqual([88, 0, 0]);
});

test.each([
  ['an empty thumb hides the cover', 'image', { url: 'u', thumb: '', cover: 'c' }, 'u'],
  ['a video has no thumb of its own', 'video', { url: 'u' }, ''],
])('thumbnail: %s', (_, kind, content, expected) => {
  expect(of(kind, content).mediaThumbUrl).toBe(expected);
});

test.each([
  ['none', { url: '/a.png' }, false],
  ['the same file on another host', { url: '/a.png', origin: 'http://192.168.1.5/uploads/a.png' }, false],
  ['another file', { url: '/a.png', origin: '/b.png' }, true],
])('original picture: %s', (_, content, expected) => {
  expect(of('image', content).hasOriginalImage).toBe(expected);
});

// The sender is 1.
test.each<[kind: string, content: JsonMap, viewer: number, expected: string]>([
  ['system', { event: 'red_packet_claimed', claimer_uid: 2, owner_uid: 2 }, 2, '[红包]你领取了自己的红包'],
  ['system', { event: 'red_packet_claimed', claimer_uid: 2, owner_uid: 2 }, 0, '[红包]已领取'],
  ['system', { event: 'red_packet_claimed', claimer_uid: 2, owner_uid: 1 }, 1, '[红包]有人领取了你的红包'],
  ['system', { event: 'transfer_received', to_uid: 2, from_uid: 1 }, 1, '[转账]对方已收款'],
  ['system', { event: 'group_screenshot' }, 1, '有人在聊天中截屏了'],
  ['system', { event: 'manage_mute_all', enabled: 1 }, 1, '全体禁言已关闭'],
  ['system', { event: 'other' }, 1, '[系统]'],
  ['red_packet', { status: 'claimed' }, 1, '[红包]已被领完'],
  ['red_packet', { status: 'claimed' }, 2, '[红包]已领完'],
  ['red_packet', { greeting: '恭喜' }, 2, '[红包]恭喜'],
  ['transfer', { amount: 5 }, 1, '[转账]¥0.05'],
  ['transfer', { amount: 120, status: 'received' }, 1, '[转账]已被接收'],
  ['call', { duration: 0 }, 1, '[语音通话]'],
  ['call', { duration: 605 }, 1, '[语音通话] 通话时长 10:05'],
  ['call', { media: 'video', status: 'busy' }, 1, '[视频通话] 忙线未接听'],
  ['call', { status: 'missed' }, 1, '[语音通话] 对方无应答'],
  ['call', { status: 'missed' }, 2, '[语音通话] 未接听'],
  ['call', { status: 'odd' }, 1, '[语音通话] odd'],
  ['moment_share', { nickname: '甲', content: 'a\nb' }, 1, '[澜朵圈]甲: a b'],
  ['moment_share', { nickname: '甲' }, 1, '[澜朵圈]甲'],
  ['location', { address: '路' }, 1, '[位置]路'],
  ['text', { text: '[名片]乙', user_card: { nickname: ' 乙 ' } }, 1, '[名片]乙'],
  ['file', {}, 1, '[文件]文件'],
  ['later_kind', { text: ' a ' }, 1, ' a '],
])('preview of %s %j for %i', (kind, content, viewer, expected) => {
  expect(of(kind, content).previewTextFor(viewer)).toBe(expected);
  expect(of(kind, content, { status: 'recalled' }).previewTextFor(viewer)).toBe('[已撤回]');
});
