import { gallery, imageStore, type LocalFile, localFile } from '@/platform';
import { MediaUrl } from '@/service';

const extensions: Record<string, string> = {
  'image/png': '.png',
  'image/gif': '.gif',
  'image/webp': '.webp',
};

/** The picture behind an address as a file. Fails when it can't be had. */
export async function pictureFile(url: string): Promise<LocalFile> {
  const source = MediaUrl.provider(url);
  const blob = source && (await imageStore.file(source));
  if (!blob) throw new Error('图片下载失败');
  return localFile(blob, `image_${Date.now()}${extensions[blob.type] ?? '.jpg'}`);
}

/** Puts a picture into the device's photo library. */
export async function saveToGallery(file: LocalFile): Promise<void> {
  if (!(await gallery.requestAccess())) throw new Error('没有相册权限');
  await gallery.save(file, '');
}
