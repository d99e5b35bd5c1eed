/*
 * Takes one card through a saved picture, an empty capture and a refused permission, and compares
 * all the toasts at the end.
 */
import { expect, test } from 'vitest';
import { FakeGallery } from '@/platform/testing';
import { QrCard } from './QrCard';

test('a card is saved once, and whatever stops it is told', async () => {
  const gallery = new FakeGallery();
  const toasts: string[] = [];
  let picture: Blob | undefined = new Blob(['png']);
  const card = new QrCard({
    gallery,
    capture: async () => picture,
    fileName: () => 'my_qr_1',
    toast: (message) => toasts.push(message),
  });
  card.enter();
  // The second call finds isSaving already set, because the first sets it before its first await,
  // so one file is saved and one toast shown.
  await Promise.all([card.saveImage(), card.saveImage()]);
  expect(gallery.saved.map(({ file, album }) => [file.name, album])).toEqual([['my_qr_1.png', '澜朵']]);
  picture = undefined;
  await card.saveImage();
  gallery.isAllowed = false;
  await card.saveImage();
  expect(toasts).toEqual(['已保存到相册', '保存失败：生成图片失败', '需要相册权限才能保存']);
  expect([gallery.saved.length, card.state.isSaving]).toEqual([1, false]);
});
