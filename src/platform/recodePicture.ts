import type { ImageCodec } from './ImageCodec';
import { type LocalFile, localFile } from './LocalFile';

/** The picture as a JPEG of at most `maxWidth` (0: no limit); the file itself when it can't be read. */
export async function recodePicture(
  codec: ImageCodec,
  file: LocalFile,
  { quality, maxWidth = 0 }: { quality: number; maxWidth?: number },
): Promise<LocalFile> {
  const picture = await decodeWithin(codec, file.blob, maxWidth).catch(() => undefined);
  if (!picture) return file;
  try {
    return localFile(await picture.encodeJpeg(quality), `${file.name.replace(/\.[^.]*$/, '')}.jpg`);
  } finally {
    picture.release();
  }
}

async function decodeWithin(codec: ImageCodec, blob: Blob, maxWidth: number) {
  const size = maxWidth > 0 ? await codec.probe(blob) : undefined;
  if (!size || size.width <= maxWidth) return codec.decode(blob);
  return codec.decode(blob, Math.round((Math.max(size.width, size.height) * maxWidth) / size.width));
}
