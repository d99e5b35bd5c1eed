/*
 * Tests the viewer's store and the code detector on mocks and a fake clock, together with
 * `formatBytes` and `openPictures`. Tests that need an answer from `read`, `refresh` or `save` set
 * it on the shared mock, and `viewerOf` builds a store around these mocks. Promises that never
 * settle, or settle on demand, let a test act while a load is still under way.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { FakeClock, settle } from '@/base/testing';
import { nav } from '@/nav';
import { localFile } from '@/platform';
import { ChatMessage } from '@/service';
import { formatBytes } from './formatBytes';
import { ImageQrDetector } from './ImageQrDetector';
import { ImageViewerStore } from './ImageViewerStore';
import { openPictures } from './openPictures';

/**
 * `content` is spread last, so a test can add an original or replace the default address.
 */
const picture = (content: Record<string, string | number>) => {
  const message = new ChatMessage({ msgType: 'image', content: { url: '/uploads/small.jpg', ...content } });
  return { url: message.mediaUrl, message };
};
const origin_url = '/uploads/large.jpg';

const read = vi.fn();
const refresh = vi.fn();
const save = vi.fn();
const tell = vi.fn();
let clock: FakeClock;

beforeEach(() => {
  // The mocks are shared by the whole file; without the reset, an answer set in one test would
  // carry over to the next.
  vi.resetAllMocks();
  clock = new FakeClock();
});

function viewerOf(...pictures: ReturnType<typeof picture>[]): ImageViewerStore {
  return new ImageViewerStore(pictures, 0, {
    clock,
    images: { file: async () => new Blob(['12345']), refresh },
    detector: new ImageQrDetector({ load: async () => new Blob(['picture']), read }),
    fileOf: async () => localFile(new Blob(['picture'])),
    save,
    edit: async () => undefined,
    tell,
  });
}

// The number of decimals shrinks as the value grows: 1572864 is 1.5 × 1024², written with two,
// while ten times as much gets one.
test.each([
  [0, ''],
  [512, '512B'],
  [1536, '1.5K'],
  [20480, '20K'],
  [153600, '150K'],
  [1572864, '1.50M'],
  [15728640, '15.0M'],
])('%d bytes read "%s"', (bytes, text) => {
  expect(formatBytes(bytes)).toBe(text);
});

// A size given as text counts too, and the original's 2048 beats 900. A stated 0 counts as not
// stated, so 900 is used. The 5 is the length of the blob that `images.file` returns in
// `viewerOf`.
test.each([
  [{ origin_size: '2048', size: 900 }, 2048],
  [{ origin_size: 0, size: 900 }, 900],
  // Measured, when the message says nothing.
  [{}, 5],
])('the original of %j has %d bytes', async (sizes, bytes) => {
  const viewer = viewerOf(picture({ origin_url, ...sizes }));
  viewer.lookAt(0);
  // `lookAt` returns no promise to await, so pending work is given time to finish here.
  await settle();
  expect(viewer.state.byteSizes[0]).toBe(bytes);
});

test('the original comes to the page that asked for it, though another is on display by then', async () => {
  const viewer = viewerOf(picture({ origin_url }), picture({ origin_url: '/uploads/small.jpg' }));
  // Replaced by the promise's own `resolve` when `refresh` is mocked, so the test chooses the
  // moment the original arrives.
  let arrive = (_: Blob) => {};
  refresh.mockReturnValue(new Promise<Blob>((resolve) => (arrive = resolve)));
  expect(viewer.offersOriginal).toBe(true);
  // Not awaited: the store notes index 0 at the call, and the page is turned while the load is
  // pending.
  const loading = viewer.loadOriginal();
  viewer.turnTo(1);
  // It is the same file.
  expect(viewer.offersOriginal).toBe(false);
  arrive(new Blob(['larger']));
  expect(await loading).toBe(true);
  expect(viewer.state.displayUrls.map((url) => url.split('/').at(-1))).toEqual(['large.jpg', 'small.jpg']);
  viewer.turnTo(0);
  expect(viewer.offersOriginal).toBe(false);
});

test('what fails is told, and can be tried again', async () => {
  const viewer = viewerOf(picture({ origin_url }));
  refresh.mockRejectedValue(new Error('网络异常'));
  await viewer.loadOriginal();
  expect(tell).toHaveBeenLastCalledWith('原图加载失败：网络异常', 4000);
  // A failed load doesn't mark the page as loaded, so the original stays on offer.
  expect(viewer.offersOriginal).toBe(true);
  save.mockRejectedValue(new Error('没有相册权限'));
  await viewer.save();
  expect(tell).toHaveBeenLastCalledWith('保存失败：没有相册权限', 4000);
  expect(viewer.state).toMatchObject({ saving: false, loadingOriginal: false });
});

test('the sheet waits for the code in the picture, but not for ever', async () => {
  const viewer = viewerOf(picture({}));
  // Never settles, so only the store's time limit of 3000 ms can let the sheet open.
  read.mockReturnValue(new Promise(() => {}));
  const show = vi.fn(async () => {});
  void viewer.whileSheetOpen(show);
  // The first call has already set `sheetOpen`, so this one returns at once and `show` runs just
  // once.
  void viewer.whileSheetOpen(show);
  await clock.advance(2900);
  expect(show).not.toHaveBeenCalled();
  // 2900 + 200 = 3100 ms, just past the limit.
  await clock.advance(200);
  expect(show).toHaveBeenCalledOnce();
  expect(viewer.state.sheetOpen).toBe(false);
});

test('a picture is looked at once, unless that failed', async () => {
  const detector = new ImageQrDetector({ load: async () => new Blob(['picture']), read });
  // The failure is forgotten, so the second call reads again; it shares the key `a` because
  // addresses are trimmed. Of its two texts the blank one is skipped. The third call is answered
  // from the cache, which makes two reads.
  read.mockRejectedValueOnce(new Error('no memory')).mockResolvedValue([' ', 'https://a.test ']);
  expect(await detector.detectFromUrl('a')).toBe('');
  expect(await detector.detectFromUrl('a ')).toBe('https://a.test');
  await detector.detectFromUrl('a');
  expect(read).toHaveBeenCalledTimes(2);
  // Finding no code is an answer as well and is kept: two lookups of `b` add one read, and only
  // `clearCache` causes another.
  read.mockResolvedValue([]);
  await detector.detectFromUrl('b');
  expect(await detector.detectFromUrl('b')).toBe('');
  expect(read).toHaveBeenCalledTimes(3);
  detector.clearCache('b');
  await detector.detectFromUrl('b');
  expect(read).toHaveBeenCalledTimes(4);
});

test('pictures without an address are left out together with their messages', async () => {
  const open = vi.spyOn(nav, 'open').mockResolvedValue(undefined);
  const messages = ['a', 'b', 'c'].map((msgId) => new ChatMessage({ msgId }));
  // The blank first address goes together with message `a`, so the initial index 2 becomes `start`
  // 1.
  await openPictures({
    urls: [' ', '/uploads/b.jpg', '/uploads/c.jpg'],
    imageMessages: messages,
    initialIndex: 2,
  });
  expect(open).toHaveBeenCalledWith(
    'image-viewer',
    expect.objectContaining({
      pictures: [
        { url: expect.stringContaining('b.jpg'), message: messages[1] },
        { url: expect.stringContaining('c.jpg'), message: messages[2] },
      ],
      start: 1,
    }),
  );
  open.mockClear();
  await openPictures({ urls: ['', ' '] });
  expect(open).not.toHaveBeenCalled();
  open.mockRestore();
});
