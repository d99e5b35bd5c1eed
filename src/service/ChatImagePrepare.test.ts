import { beforeEach, expect, it } from 'vitest';
import { WorkerMissing } from '@/base';
import { type LocalFile, localFile } from '@/platform';
import { FakeImageCodec } from '@/platform/testing';
import { ChatImagePrepare } from './ChatImagePrepare';

const mebibyte = 1024 * 1024;
let codec: FakeImageCodec;
let images: ChatImagePrepare;

beforeEach(() => {
  codec = new FakeImageCodec();
  images = new ChatImagePrepare(codec);
});

/** A file that is a picture when it has a size in pixels. */
function file(name: string, mebibytes: number, pixels?: [number, number]): LocalFile {
  const blob = new Blob([new Uint8Array(mebibytes * mebibyte)]);
  if (pixels) codec.add(blob, ...pixels);
  return localFile(blob, name);
}

type Entry = 'prepare' | 'prepareCompressed' | 'prepareOriginalFile';

it.each<[Entry, string, number, [number, number] | undefined]>([
  ['prepare', 'a.gif', 3, [100, 50]],
  ['prepareCompressed', 'a.GIF', 3, [100, 50]],
  ['prepareOriginalFile', 'a.gif', 10, [100, 50]],
  ['prepare', 'a.PNG', 5, [2000, 1500]],
  ['prepare', 'a.png', 5, [1080, 8000]],
  ['prepare', 'a.png', 8, undefined],
  ['prepareOriginalFile', 'a.jpg', 17, [9000, 6000]],
  ['prepareOriginalFile', 'a.bmp', 1, undefined],
])('%s passes %s of %d MiB and %j', async (entry, name, mebibytes, pixels) => {
  const source = file(name, mebibytes, pixels);
  const [width, height] = pixels ?? [0, 0];
  const isGif = /gif$/i.test(name);
  expect(await images[entry](source)).toEqual({
    file: source,
    width,
    height,
    bytes: source.size,
    isSourceFile: true,
    isGif,
  });
  expect(codec.encodings).toEqual([]);
});

it.each<[Entry, string, number, [number, number], string]>([
  ['prepare', 'a.gif', 10, [100, 50], 'image/png 100x50 @100'],
  ['prepare', 'a.png', 5, [3000, 2000], 'image/png 2560x1707 @100'],
  ['prepare', 'a', 1, [100, 50], 'image/png 100x50 @100'],
  // The text of a long screenshot stays legible.
  ['prepare', 'a.jpg', 1, [1080, 12_000], 'image/png 1039x11547 @100'],
  ['prepare', 'a.jpg', 1, [5120, 2560], 'image/png 2560x1280 @100'],
  ['prepareCompressed', 'a.gif', 10, [100, 50], 'image/jpeg 100x50 @78'],
  ['prepareCompressed', 'a.png', 1, [2560, 1280], 'image/jpeg 1280x640 @78'],
  ['prepareOriginalFile', 'a.jpg', 19, [5120, 2560], 'image/jpeg 2560x1280 @90'],
])('%s copies %s of %d MiB and %j', async (entry, name, mebibytes, pixels, expected) => {
  const copy = await images[entry](file(name, mebibytes, pixels));
  const [encoding] = codec.encodings;
  expect(`${encoding?.type} ${encoding?.width}x${encoding?.height} @${encoding?.quality}`).toBe(expected);
  expect(copy).toMatchObject({ bytes: 1000, isSourceFile: false, isGif: false, width: encoding?.width });
  expect(codec.held).toBe(0);
});

it.each<[Entry, string, string]>([
  [
    'prepare',
    '1000 820 672 551 452 371 304 249 204 @100 100 100 100 100 100 100 100 100',
    '图片过大，转 PNG 后仍超限，请裁剪后再发',
  ],
  [
    'prepareCompressed',
    '1000 1000 1000 1000 1000 820 672 551 452 @78 66 56 48 41 41 41 41 41',
    '图片过大，压缩后仍超限，请裁剪后再发',
  ],
  ['prepareOriginalFile', '1000 1000 1000 1000 880 774 681 @90 79 70 62 55 55 55', '原图过大，请裁剪后再发'],
])('%s gives up after its attempts', async (entry, attempts, message) => {
  codec.encodedBytes = () => 18 * mebibyte + 1;
  await expect(images[entry](file('a.tiff', 1, [1000, 1000]))).rejects.toThrow(message);
  const widths = codec.encodings.map(({ width }) => width).join(' ');
  const qualities = codec.encodings.map(({ quality }) => quality).join(' ');
  expect(`${widths} @${qualities}`).toBe(attempts);
  expect(codec.held).toBe(0);
});

it('asks for a smaller picture when many are sent', async () => {
  const copy = await images.prepareCompressed(file('a.jpg', 1, [2160, 1080]), { batchMode: true });
  expect([copy.width, copy.height]).toEqual([1080, 540]);
});

it.each([
  [false, [1080, 8000], [1080, 8000]],
  [true, [1440, 6400], [1080, 4800]],
  [false, [8000, 2000], [5120, 1280]],
  [false, [1080, 20_000], [805, 14_907]],
  [false, [100, 40_000], [40, 16_000]],
] as const)('keeps a long picture legible (in a batch: %j): %j becomes %j', async (batchMode, from, to) => {
  const copy = await images.prepareCompressed(file('a.png', 1, [...from]), { batchMode });
  expect([copy.width, copy.height]).toEqual(to);
});

it.each<[Entry, string, number, string]>([
  ['prepare', 'a.jpg', 0, '图片为空'],
  ['prepareCompressed', 'a.gif', 0, '图片为空'],
  ['prepareOriginalFile', 'a.jpg', 0, '图片为空'],
  ['prepare', 'a.jpg', 1, '无法识别的图片格式，请换一张后再发'],
  ['prepare', 'a.png', 9, '图片过大且无法压缩，请裁剪或换一张后再发'],
  ['prepareCompressed', 'a.jpg', 1, '无法处理该图片，请换一张后再发'],
  ['prepareOriginalFile', 'a.jpg', 19, '原图过大且无法处理'],
])('%s refuses an unreadable %s of %d MiB', async (entry, name, mebibytes, message) => {
  await expect(images[entry](file(name, mebibytes))).rejects.toThrow(message);
});

it.each<[Entry, string]>([
  ['prepareCompressed', '图片压缩失败，请换一张后再发'],
  ['prepareOriginalFile', '原图处理失败，请换一张或取消勾选原图'],
])('%s tells that encoding failed', async (entry, message) => {
  codec.encodedBytes = () => {
    throw new Error('out of memory');
  };
  await expect(images[entry](file('a.tiff', 1, [10, 10]))).rejects.toThrow(message);
});

it.each<Entry>(['prepare', 'prepareCompressed'])(
  '%s blames no picture for a missing worker',
  async (entry) => {
    codec.decode = () => Promise.reject(new WorkerMissing());
    await expect(images[entry](file('a.jpg', 1, [10, 10]))).rejects.toThrow('所需组件未能加载');
  },
);

it('makes a face a small JPEG, and refuses what is no picture', async () => {
  expect((await images.prepareAvatar(file('me.png', 1, [4000, 3000]))).name).toBe('me.jpg');
  expect(codec.encodings).toEqual([{ type: 'image/jpeg', quality: 85, width: 800, height: 600 }]);
  await expect(images.prepareAvatar(file('me.heic', 1))).rejects.toThrow('无法识别的图片格式');
});
