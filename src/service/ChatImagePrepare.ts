import { WorkerMissing } from '@/base';
import {
  extensionOf,
  type ImageCodec,
  imageCodec,
  type LocalFile,
  localFile,
  type Picture,
  type PixelSize,
  recodePicture,
} from '@/platform';

interface PreparedChatImage extends PixelSize {
  /** What to upload. Its width and height are 0 when they couldn't be read. */
  file: LocalFile;
  bytes: number;
  /** Whether `file` is the given file itself and not a copy made of it. */
  isSourceFile: boolean;
  /** Whether a GIF passed unchanged, animation included. */
  isGif: boolean;
}

/** Why a picture can't be sent, written for the user. */
export class ImagePrepareError extends Error {
  override name = 'ImagePrepareError';
}

const mebibyte = 1024 * 1024;
const sendLimit = 8 * mebibyte;
const originalLimit = 18 * mebibyte;
const longestSide = 2560;
/** What browsers can take of a picture that is much longer than wide. */
const [longestStrip, mostPixels] = [16_000, 12_000_000];

/** One encoding: by what the picture shrinks before it, and the JPEG quality. */
type Attempt = readonly [scale: number, quality: number];
type Encode = (picture: Picture, quality: number) => Promise<Blob>;

const toPng: Encode = (picture) => picture.encodePng();
const toJpeg: Encode = (picture, quality) => picture.encodeJpeg(quality);

// Tried in turn until the result is small enough.
const pngAttempts: Attempt[] = [[1, 100], ...repeated([0.82, 100], 8)];
const chatAttempts: Attempt[] = [[1, 78], [1, 66], [1, 56], [1, 48], [1, 41], ...repeated([0.82, 41], 4)];
const originalAttempts: Attempt[] = [[1, 90], [1, 79], [1, 70], [1, 62], ...repeated([0.88, 55], 3)];

function repeated(attempt: Attempt, times: number): Attempt[] {
  return Array<Attempt>(times).fill(attempt);
}

export type ImagePrepare = Pick<
  ChatImagePrepare,
  'prepare' | 'prepareAvatar' | 'prepareCompressed' | 'prepareOriginalFile'
>;

/** Turns a chosen picture into the file to upload: itself when it may pass, else a copy within the limits. */
export class ChatImagePrepare {
  constructor(private readonly codec: ImageCodec = imageCodec) {}

  /** For the face of a user or a group, which everybody's lists load to show it small. */
  async prepareAvatar(source: LocalFile): Promise<LocalFile> {
    const copy = await recodePicture(this.codec, source, { quality: 85, maxWidth: 800 });
    return copy === source ? (await this.prepare(source)).file : copy;
  }

  /** For every other picture but those of chat messages. */
  async prepare(source: LocalFile): Promise<PreparedChatImage> {
    await requireContent(source);
    const kind = extensionOf(source.name);
    const isBig = source.size > sendLimit;
    if (!isBig && kind === '.gif') return this.unchanged(source);
    const size = await this.codec.probe(source.blob).catch(() => undefined);
    const side = Math.max(longestSide, legibleSide(size, longestSide / 2));
    if (!isBig && kind === '.png' && (!size || Math.max(size.width, size.height) <= side))
      return passed(source, size);
    const picture = await this.decode(source, side);
    if (!picture && isBig) throw new ImagePrepareError('图片过大且无法压缩，请裁剪或换一张后再发');
    if (!picture && kind === '.png') return passed(source);
    if (!picture) throw new ImagePrepareError('无法识别的图片格式，请换一张后再发');
    const copy = await encodeWithin(sendLimit, picture, pngAttempts, toPng);
    if (!copy) throw new ImagePrepareError('图片过大，转 PNG 后仍超限，请裁剪后再发');
    return copy;
  }

  /** For the picture of a chat message. */
  async prepareCompressed(source: LocalFile, { batchMode = false } = {}): Promise<PreparedChatImage> {
    await requireContent(source);
    if (extensionOf(source.name) === '.gif' && source.size <= sendLimit) return this.unchanged(source);
    const size = await this.codec.probe(source.blob).catch(() => undefined);
    const picture = await this.decode(source, legibleSide(size, batchMode ? 1080 : 1280));
    if (!picture) throw new ImagePrepareError('无法处理该图片，请换一张后再发');
    const copy = await encodeWithin(sendLimit, picture, chatAttempts, toJpeg).catch(() => {
      throw new ImagePrepareError('图片压缩失败，请换一张后再发');
    });
    if (!copy) throw new ImagePrepareError('图片过大，压缩后仍超限，请裁剪后再发');
    return copy;
  }

  /** For the original that goes beside the picture of a chat message. */
  async prepareOriginalFile(source: LocalFile): Promise<PreparedChatImage> {
    await requireContent(source);
    const isBig = source.size > originalLimit;
    const isCommon = ['.gif', '.jpg', '.jpeg', '.png', '.webp'].includes(extensionOf(source.name));
    if (!isBig && isCommon) return this.unchanged(source);
    const picture = await this.decode(source, longestSide);
    if (!picture && isBig) throw new ImagePrepareError('原图过大且无法处理');
    if (!picture) return passed(source);
    const copy = await encodeWithin(originalLimit, picture, originalAttempts, toJpeg).catch(() => {
      throw new ImagePrepareError('原图处理失败，请换一张或取消勾选原图');
    });
    if (!copy) throw new ImagePrepareError('原图过大，请裁剪后再发');
    return copy;
  }

  private async unchanged(source: LocalFile): Promise<PreparedChatImage> {
    return passed(source, await this.codec.probe(source.blob));
  }

  private decode(source: LocalFile, maxSide: number): Promise<Picture | undefined> {
    return this.codec.decode(source.blob, maxSide).catch((error) => {
      // The picture isn't to blame.
      if (error instanceof WorkerMissing) throw new ImagePrepareError(error.message);
      return undefined;
    });
  }
}

/**
 * How long the longest side may be. That is `side`, but of a picture more than twice as long as wide the shorter one
 * may: the text of a long screenshot couldn't be read otherwise.
 */
function legibleSide({ width, height }: PixelSize = { width: 0, height: 0 }, side: number): number {
  const [longer, shorter] = [Math.max(width, height), Math.min(width, height)];
  if (longer <= shorter * 2) return side;
  const scale = Math.min(side / shorter, Math.sqrt(mostPixels / (width * height)), longestStrip / longer, 1);
  return Math.floor(longer * scale);
}

async function requireContent({ blob, size }: LocalFile): Promise<void> {
  try {
    // A chosen file may have been moved or deleted since.
    await blob.slice(0, 1).arrayBuffer();
  } catch {
    throw new ImagePrepareError('图片不存在');
  }
  if (size === 0) throw new ImagePrepareError('图片为空');
}

function passed(
  source: LocalFile,
  { width, height }: PixelSize = { width: 0, height: 0 },
): PreparedChatImage {
  const isGif = extensionOf(source.name) === '.gif';
  return { file: source, width, height, bytes: source.size, isSourceFile: true, isGif };
}

/** The first attempt that is small enough, or none. The picture is used up. */
async function encodeWithin(
  limit: number,
  picture: Picture,
  attempts: readonly Attempt[],
  encode: Encode,
): Promise<PreparedChatImage | undefined> {
  let current = picture;
  try {
    for (const [scale, quality] of attempts) {
      if (scale < 1) {
        const larger = current;
        current = await larger.resize(scaled(larger.width, scale), scaled(larger.height, scale));
        larger.release();
      }
      const blob = await encode(current, quality);
      if (blob.size <= limit) return encoded(blob, current);
    }
    return undefined;
  } finally {
    current.release();
  }
}

function scaled(length: number, scale: number): number {
  return Math.max(1, Math.round(length * scale));
}

function encoded(blob: Blob, { width, height }: PixelSize): PreparedChatImage {
  const extension = blob.type === 'image/png' ? 'png' : 'jpg';
  const file = localFile(blob, `chat_img_${Date.now()}_${width}x${height}.${extension}`);
  return { file, width, height, bytes: blob.size, isSourceFile: false, isGif: false };
}
