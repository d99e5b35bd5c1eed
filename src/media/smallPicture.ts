import { type ImageCodec, type LocalFile, localFile, type PixelSize, type VideoReader } from '@/platform';

export interface SmallPicture extends LocalFile, PixelSize {}

/** A small JPEG of a picture, made off the page's thread; none when the content is no readable picture. */
export async function smallPicture(
  codec: ImageCodec,
  content: Blob,
  side: number,
): Promise<SmallPicture | undefined> {
  const picture = await codec.decode(content, side);
  if (!picture) return undefined;
  try {
    const { width, height } = picture;
    return { ...localFile(await picture.encodeJpeg(80), 'preview.jpg'), width, height };
  } finally {
    picture.release();
  }
}

/** The same of a video's beginning. Fails when the video can't be read. */
export async function smallVideoPicture(
  reader: VideoReader,
  content: Blob,
  side: number,
): Promise<SmallPicture | undefined> {
  const { frame, width, height } = await reader.read(content, { maxWidth: side, quality: 80 });
  return frame && { ...localFile(frame, 'preview.jpg'), width, height };
}
