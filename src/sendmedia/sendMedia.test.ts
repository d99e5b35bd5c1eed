/*
 * Runs `sendPicked` against a fake photo library and a composer that records each post instead of
 * sending it. The tests compare the recorded posts and the toasts, which between them show what
 * was sent, in which order and what the user was told. All of this state is made anew before each
 * test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { JsonMap } from '@/base';
import type { ChatPickedImage } from '@/media';
import { FakePhotoLibrary } from '@/media/testing';
import { ChatMessage } from '@/service';
import type { Outcome, PostFiles } from '@/session';
import { endSession } from '@/session/testing';
import { VemoToast } from '@/ui';
import { type MediaComposer, sendPicked } from './sendMedia';

let library: FakePhotoLibrary;
let posts: { msgType: string; content: JsonMap; files: PostFiles; options: unknown }[];
/**
 * What `post` answers with. It is read at the time of the post, so a test can change it between
 * two sends.
 */
let outcome: Outcome;
let toasts: string[];

const composer: MediaComposer = {
  host: { isOpen: true },
  mayPost: () => true,
  post(msgType, content, files = {}, options) {
    posts.push({ msgType, content, files, options });
    return { clientMsgId: 'c', outcome: Promise.resolve(outcome) };
  },
};

beforeEach(() => {
  library = new FakePhotoLibrary();
  posts = [];
  outcome = { message: new ChatMessage({ msgType: 'image' }) };
  toasts = [];
  vi.spyOn(VemoToast, 'show').mockImplementation((text) => void toasts.push(text));
});

const item = (assetId: string, more: Partial<ChatPickedImage> = {}): ChatPickedImage => ({
  assetId,
  original: false,
  isVideo: false,
  seconds: 0,
  ...more,
});

// Item 2 fails while it is read and becomes an error in the list of posts. The video keeps index
// 2, its place among the picked ones, and the total stays 3, so the count goes 1/3, 2/3 and ends
// as a partial failure.
test('one that can’t be read keeps no other from going', async () => {
  library.gone.add('2');
  await sendPicked(composer, [item('1'), item('2'), item('9', { isVideo: true })], library);
  expect(posts.map(({ msgType, options }) => [msgType, options])).toEqual([
    ['image', { isBatch: true, index: 0 }],
    ['video', { isBatch: true, index: 2 }],
  ]);
  expect(toasts).toEqual(['正在发送 1/3', '正在发送 2/3', '已发送 2/3 个，部分失败']);
});

// With a total of 1 there is no progress and no closing toast. When nothing was sent, the error
// itself is shown in place of a count.
test('a single one goes without a word, and tells why it doesn’t', async () => {
  await sendPicked(composer, [item('1', { original: true })], library);
  expect([posts[0]?.files.origin, toasts]).toEqual([posts[0]?.files.main, []]);
  outcome = { error: '上传失败：无图片地址' };
  await sendPicked(composer, [item('1')], library);
  expect(toasts).toEqual(['上传失败：无图片地址']);
});

test('a video goes at once, however long its thumbnail takes', async () => {
  library.thumbnail = () => new Promise(() => {});
  const size = { width: 640, height: 360 };
  await sendPicked(composer, [item('1'), item('9', { isVideo: true, size })], library);
  // The video's box comes from the size it was picked with. Its 9 seconds come from reading the
  // item, as `item` says 0.
  expect(posts.map(({ content }) => content)).toEqual([{}, { duration: 9, ...size }]);
});

test('what was still being read goes in no other account’s name', async () => {
  // Bound before the method is replaced, or the replacement would call itself.
  const readFile = library.file.bind(library);
  library.file = async (id, isOriginal) => {
    // The session ends while files are being read, so the epoch differs before the first post.
    // `sendPicked` then returns without reaching `follow`, and no toast appears either.
    endSession('switch');
    return readFile(id, isOriginal);
  };
  await sendPicked(composer, [item('1'), item('2')], library);
  expect([posts, toasts]).toEqual([[], []]);
});
