import type { ImageCodec } from './ImageCodec';
import { type LocalFile, localFile } from './LocalFile';

/** The picture as a JPEG of at most `maxWidth` (0: no limit); the file itself when it can't be read. */
export async function recodePicture(
  codec: ImageCodec,
  file: LocalFile,
  { quality, maxWidth = 0 }: { quality: number; maxWidth?: number },
): Promise<LocalFile> {
  let picture = await codec.decode(file.blob).catch(() => undefined);
  if (!picture) return file;
  try {
    if (maxWidth > 0 && picture.width > maxWidth) {
      const larger = picture;
      picture = await larger.resize(
        maxWidth,
        Math.max(1, Math.round((larger.height * maxWidth) / larger.width)),
      );
      larger.release();
    }
    return localFile(await picture.encodeJpeg(quality), `${file.name.replace(/\.[^.]*$/, '')}.jpg`);
  } finally {
    picture.release();
  }
}
