/*
 * Runs uploadSticker with a fake codec, a mocked service and a store in memory, through four
 * uploads that share the one store, so their order matters.
 */
import { expect, test, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { FakeClock } from '@/base/testing';
import { localFile } from '@/platform';
import { FakeImageCodec, MemoryPreferences } from '@/platform/testing';
import { CustomStickerStore } from './CustomStickerStore';
import { uploadSticker } from './uploadSticker';

test('an uploaded picture becomes a sticker under the address that the service gave it', async () => {
  const store = new CustomStickerStore(new MemoryPreferences(), new FakeClock());
  const codec = new FakeImageCodec();
  const uploadImage = vi.fn<(file: unknown) => Promise<JsonMap>>();
  const upload = (type = 'image/png') => {
    const picture = localFile(codec.add(new Blob(['x'], { type }), 10, 10), 'a');
    return uploadSticker(7, picture, { codec, api: { uploadImage }, store });
  };

  uploadImage.mockResolvedValueOnce({ path: 'p.png', size: 9 });
  expect(await upload()).toBe('已添加表情');
  // The address differs this time but the path is the one already kept, and that is enough for the
  // store to refuse it.
  uploadImage.mockResolvedValueOnce({ url: '/other', path: 'p.png' });
  expect(await upload('image/gif')).toBe('该表情已在列表中');
  // Neither the PNG nor the GIF was encoded again; the JPEG below is, even though its upload then
  // fails.
  expect(codec.encodings).toEqual([]);
  uploadImage.mockResolvedValueOnce({});
  expect(await upload('image/jpeg')).toBe('上传失败');
  expect(codec.encodings).toMatchObject([{ type: 'image/jpeg', quality: 90 }]);
  uploadImage.mockRejectedValueOnce(new Error('图片过大'));
  expect(await upload()).toBe('图片过大');
  expect(store.state.items).toMatchObject([{ url: 'p.png', path: 'p.png', name: null, size: 9 }]);
});
