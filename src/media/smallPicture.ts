import { type ImageCodec, type LocalFile, localFile, type PixelSize } from '@/platform';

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
