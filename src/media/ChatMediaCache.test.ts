/*
 * Checks which pictures are chosen from messages, and how warming slows down during a batch. The
 * fake `fetch` and `decode` only note names, so their order and number show what the cache did at
 * each step of the clock.
 */
import { beforeEach, expect, test } from 'vitest';
import { FakeClock } from '@/base/testing';
import type { ImageSource } from '@/platform';
import { ChatMessage, MediaUrl } from '@/service';
import { ChatMediaCache } from './ChatMediaCache';

let clock: FakeClock;
let fetched: string[];
let decoded: string[];
let cache: ChatMediaCache;

const nameOf = ({ url }: ImageSource) => url.split('/').at(-1)!;

beforeEach(() => {
  clock = new FakeClock();
  fetched = [];
  decoded = [];
  cache = new ChatMediaCache({
    clock,
    fetch: async (source) => void fetched.push(nameOf(source)),
    decode: async (source) => void decoded.push(nameOf(source)),
  });
});

const message = (msgType: string, content: object) => new ChatMessage({ msgType, content: { ...content } });
const image = (name: string) => message('image', { url: name });

test('takes one picture of each message that has one, the newest first', () => {
  const messages = [
    image('a'),
    message('text', { url: 'no' }),
    message('video', { url: 'no' }),
    message('video', { url: 'no', cover: 'b' }),
    message('image', { url: '', path: 'no' }),
    message('moment_share', { cover: 'c' }),
    image('a'),
  ];
  const urls = (max: number) => cache.urlsFromMessages(messages, max).map((url) => url.split('/').at(-1));
  // Read from the end: 'a', then the share's cover 'c', then the video's cover 'b'. The older 'a'
  // is a duplicate, and a maximum of 0 still gives one picture.
  expect([urls(9), urls(2), urls(0)]).toEqual([['a', 'c', 'b'], ['a', 'c'], ['a']]);
  expect(cache.urlsFromMessages([image('a')], 1)).toEqual([MediaUrl.resolve('a')]);
});

test('during a batch pictures come one by one and are not decoded', async () => {
  cache.beginBatchSend();
  // Null and the blank are dropped and the second 'a' is queued once, which leaves a, b and c.
  cache.warmAll(['a', null, ' ', 'b', 'a', 'c']);
  await clock.advance(0);
  expect(fetched).toEqual(['a']);
  // 40 ms is the pause between two pictures during a batch, so exactly one more is fetched.
  await clock.advance(40);
  expect([fetched, decoded]).toEqual([['a', 'b'], []]);
  // 'c' is still queued. With the batch over, it goes out together with 'd', and only these two
  // are decoded.
  cache.endBatchSend(['d']);
  await clock.advance(40);
  expect([fetched, decoded]).toEqual([
    ['a', 'b', 'c', 'd'],
    ['c', 'd'],
  ]);
});
