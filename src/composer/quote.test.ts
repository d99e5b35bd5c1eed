/*
 * Pins down what a quote keeps of a message by its type, and which name it gives the sender. The
 * payload is built from real messages, against a directory that is set up anew before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { surround } from '@/directory/testing';
import { ChatMessage } from '@/service';
import type { ComposerHost } from './ComposerHost';
import { quotePayload } from './quote';

const chat = (target: object) => ({ target }) as ComposerHost;

// Friend 2 has both a nickname and a remark, so the last test can tell which of the two ends up in
// the quote.
beforeEach(() =>
  surround({ friends: [{ id: 2, nickname: '陈屿', remark: '老赖' }], members: { g: { 3: '阿明' } } }),
);

test.each([
  ['image', { url: '/a.jpg' }, { text: '[图片]', thumb: '/a.jpg', url: '/a.jpg' }],
  ['video', { url: '/a.mp4' }, { text: '[视频]', thumb: '', url: '/a.mp4' }],
  ['voice', { duration: 5 }, { text: '[语音]5"' }],
  ['voice', { duration: 0 }, { text: '[语音]' }],
  ['location', { address: '人民路1号' }, { text: '[位置]人民路1号' }],
  ['text', { text: '[名片]小王', user_card: { user_id: 3, nickname: '小王' } }, { text: '[名片]小王' }],
  ['file', { name: '表.xlsx' }, { text: '[文件]表.xlsx' }],
  ['moment_share', { content: '天气好', nickname: '小王', thumb: '/t.jpg' }, { thumb: '/t.jpg' }],
])('what a quote keeps of %s %j', (msgType, content, kept) => {
  const quote = quotePayload(
    new ChatMessage({ msgId: 'm', fromUid: 1, msgType, content }),
    chat({ groupId: 'g' }),
  );
  expect(quote).toMatchObject({ ...kept, msg_id: 'm', from_uid: 1, name: '小满', msg_type: msgType });
  // `toMatchObject` passes over extra keys, so a `thumb` that shouldn't be there needs this check.
  // The empty one of a video still counts as present.
  expect('thumb' in quote).toBe('thumb' in kept);
});

test('a quote calls people what everybody calls them', () => {
  const nameOf = (fromUid: number, target: object) =>
    quotePayload(new ChatMessage({ fromUid }), chat(target)).name;
  expect(nameOf(2, { peerUid: 2, title: '老赖' })).toBe('陈屿');
  expect(nameOf(3, { groupId: 'g', title: '讨债群' })).toBe('阿明');
});
