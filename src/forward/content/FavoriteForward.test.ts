/*
 * Checks what may be sent again and in which shape: first single contents by kind, then a list of
 * messages, then a message built from a sparse favourite.
 */
import { describe, expect, it } from 'vitest';
import type { JsonMap } from '@/base';
import { ChatMessage, MediaUrl } from '@/service';
import { FavoriteForward, filterForwardable } from './FavoriteForward';

/**
 * Built with the same resolver as the code under test, so the expectations hold whatever base it
 * adds.
 */
const url = MediaUrl.resolve('im/a');

describe('what can be sent again', () => {
  // Each case gives kind, content and preview, then the kind and content expected, or undefined
  // for what can't be sent. An unreadable duration counts as 0, which a voice note raises to 1,
  // and 75 is cut to 60. The 'constructor' case makes sure that a kind is never looked up among
  // the names that plain objects inherit.
  const cases: [string, JsonMap, string, [string, JsonMap] | undefined][] = [
    ['text', { text: ' hi ', quote: {}, at_all: true }, '', ['text', { text: 'hi' }]],
    ['text', { text: ' ' }, 'preview', ['text', { text: 'preview' }]],
    ['text', {}, '', undefined],
    ['link', { content: 'https://a.test' }, '', ['text', { text: 'https://a.test' }]],
    ['image', { path: 'im/a', width: 4 }, '', ['image', { path: 'im/a', url, width: 4 }]],
    ['image', { url: '', path: 'im/a' }, '', undefined],
    ['file', { url: 'im/a' }, '', ['file', { url, name: 'file' }]],
    ['voice', { url: 'im/a', duration: 'x' }, '', ['voice', { url, duration: 1 }]],
    ['voice', { url: 'im/a', duration: 75 }, '', ['voice', { url, duration: 60 }]],
    ['video', { url: 'im/a', duration: '-5' }, '', ['video', { url, duration: 0 }]],
    ['chat_history', { items: [] }, '', undefined],
    ['chat_history', { items: [1], title: ' ' }, '', ['chat_history', { items: [1], title: '聊天记录' }]],
    ['user_card', { user_id: '0' }, '', undefined],
    [
      'location',
      { latitude: '30.5', longitude: 120, extra: 1 },
      '',
      ['location', { lat: 30.5, lng: 120, name: '位置', address: '', zoom: 16 }],
    ],
    ['location', { lat: 95, lng: 1 }, '', undefined],
    ['location', { lat: '', lng: 1 }, '', undefined],
    ['moment_share', { moment_id: 1 }, '', undefined],
    ['constructor', { text: 'hi' }, '', ['text', { text: 'hi' }]],
    ['red_packet', { text: 'hi' }, 'hi', undefined],
  ];
  it.each(cases)('%s %j', (kind, content, preview, expected) => {
    const normal = FavoriteForward.normalizeContent(kind, content, preview);
    expect(normal && [normal.msgType, normal.content]).toEqual(expected);
  });
});

it('leaves out what stays in its chat, and keeps the order and what needs no change', () => {
  const text = (msgId: string, fields = {}) =>
    new ChatMessage({ msgId, content: { text: msgId }, ...fields });
  const plain = text('1');
  const messages = [
    plain,
    text('2', { status: 'recalled' }),
    text('3', { msgType: 'voice', content: { url: 'im/a' } }),
    text(''),
    text('4', { content: { text: ' b ' } }),
  ];
  // The recalled message, the voice note and the one without an id fall out. "4" comes back as a
  // copy with its text trimmed, while toBe shows that the first message wasn't copied at all.
  const kept = filterForwardable(messages);
  expect(kept[0]).toBe(plain);
  expect(kept.map(({ msgId, text }) => [msgId, text])).toEqual([
    ['1', '1'],
    ['4', 'b'],
  ]);
});

it('makes a message of a favourite, whatever it lacks', () => {
  // Content that is no map counts as empty, so the text has to come from the preview. The missing
  // msg_type counts as 'text', whereas the empty one at the end makes the favourite unsendable.
  const favorite = { fav_id: 7, content: 'junk', preview: 'hi', conversation_id: 'g_42' };
  expect(FavoriteForward.toChatMessage(favorite)).toMatchObject({
    msgId: 'fav_7',
    clientMsgId: 'fav_7',
    chatType: 'group',
    groupId: '42',
    content: { text: 'hi' },
  });
  expect(FavoriteForward.toChatMessage({ ...favorite, msg_type: '' })).toBeUndefined();
});
