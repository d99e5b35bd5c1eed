import type { LocalFile } from '@/platform';
import { type ChatPickedImage, hasOriginal } from './ChatPickedImage';
import type { PhotoLibrary } from './PhotoLibrary';

/** The item with a file that can be read. Fails with a text for the user. */
export async function materializeLocalFile(
  item: ChatPickedImage,
  library: PhotoLibrary,
): Promise<ChatPickedImage> {
  if (item.editedFile) {
    // The picture from the library must never go in its place: it shows what was to be hidden.
    if (!(await isReadable(item.editedFile))) throw new Error('无法读取图片文件');
    return item;
  }
  if (item.file && (await isReadable(item.file))) return item;
  const asset = await library.find(item.assetId);
  if (!asset) throw new Error('找不到所选媒体，请重新选择');
  const isVideo = asset.isVideo || item.isVideo;
  const isOriginal = !isVideo && item.original && hasOriginal(item);
  const file =
    (isOriginal && (await library.file(asset.id, true).catch(() => undefined))) ||
    (await library.file(asset.id, false).catch(() => undefined));
  if (!file || !(await isReadable(file))) throw new Error(isVideo ? '无法读取视频文件' : '无法读取图片文件');
  return { ...item, file, isVideo, seconds: isVideo ? asset.seconds : 0 };
}

/** A chosen file may have been moved or deleted since. */
async function isReadable({ blob }: LocalFile): Promise<boolean> {
  return blob
    .slice(0, 1)
    .arrayBuffer()
    .then(
      () => true,
      () => false,
    );
}
