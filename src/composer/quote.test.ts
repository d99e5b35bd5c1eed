import { expect, test } from 'vitest';
import { ChatMessage } from '@/service';
import type { ComposerHost } from './ComposerHost';
import { quotePayload } from './quote';

const host = {
  myUid: 1,
  target: { title: '群' },
  state: { group: { members: new Map() } },
} as unknown as ComposerHost;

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
  const quote = quotePayload(new ChatMessage({ msgId: 'm', fromUid: 1, msgType, content }), host);
  expect(quote).toMatchObject({ ...kept, msg_id: 'm', from_uid: 1, name: '我', msg_type: msgType });
  expect('thumb' in quote).toBe('thumb' in kept);
});
