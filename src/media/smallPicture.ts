import { type ImageCodec, type LocalFile, localFile } from '@/platform';

/** A small JPEG of a picture, made off the page's thread; none when the content is no readable picture. */
export async function smallPicture(
  codec: ImageCodec,
  content: Blob,
  side: number,
): Promise<LocalFile | undefined> {
  const picture = await codec.decode(content, side);
  if (!picture) return undefined;
  try {
    return localFile(await picture.encodeJpeg(80), 'preview.jpg');
  } finally {
    picture.release();
  }
}
