/*
 * Decodes, scales and encodes pictures inside a worker. The bitmaps stay here in one shared map,
 * and a caller gets only an id and the size to refer to them by. `decode` and `resize` each add a
 * bitmap, `encode` reads one by its id, and it takes up memory until `release` closes it.
 * `measure` holds nothing.
 */
import { answerCalls } from '@/base';
import { fitSide, type PixelSize } from '../ImageCodec';
import { headerBytes, sizeInHeader } from './sizeInHeader';

const pictures = new Map<number, ImageBitmap>();
let lastId = 0;

interface Held extends PixelSize {
  id: number;
}

function hold(picture: ImageBitmap): Held {
  pictures.set(++lastId, picture);
  return { id: lastId, width: picture.width, height: picture.height };
}

/** The picture upright, or none when the browser can't read it. */
async function decoded(blob: Blob, options?: ImageBitmapOptions): Promise<ImageBitmap | undefined> {
  try {
    return await createImageBitmap(blob, { imageOrientation: 'from-image', ...options });
  } catch {
    return undefined;
  }
}

/**
 * The picture decoded straight at its smaller size: a large photo takes some 200 MB at its full one. None when the
 * header doesn't tell the size, or the browser scales before it turns the picture upright.
 */
async function decodedWithin(blob: Blob, maxSide: number): Promise<ImageBitmap | undefined> {
  const full = sizeInHeader(new DataView(await blob.slice(0, headerBytes).arrayBuffer()));
  // A picture that already fits has nothing to gain here, so `decode` goes on to its full-size
  // way.
  if (!full || maxSide < 1 || Math.max(full.width, full.height) <= maxSide) return undefined;
  const size = fitSide(full, maxSide);
  const picture = await decoded(blob, {
    resizeWidth: size.width,
    resizeHeight: size.height,
    resizeQuality: 'high',
  });
  // Scaling before turning swaps the sides: asked for 1000 by 750, such a browser gives 750 by
  // 1000. That bitmap is closed at once, and `decode` starts again from the full picture.
  if (picture?.width === size.width && picture.height === size.height) return picture;
  picture?.close();
  return undefined;
}

function scaled(picture: ImageBitmap, { width, height }: PixelSize): Promise<ImageBitmap> {
  return createImageBitmap(picture, { resizeWidth: width, resizeHeight: height, resizeQuality: 'high' });
}

const functions = {
  async measure(blob: Blob): Promise<PixelSize | undefined> {
    const picture = await decoded(blob);
    if (!picture) return undefined;
    const { width, height } = picture;
    picture.close();
    return { width, height };
  },

  async decode({ blob, maxSide }: { blob: Blob; maxSide: number }): Promise<Held | undefined> {
    const small = await decodedWithin(blob, maxSide);
    if (small) return hold(small);
    const picture = await decoded(blob);
    if (!picture) return undefined;
    const size = fitSide(picture, maxSide);
    // Here the decoded bitmap itself is held, so it must not reach the `finally` below, which
    // would close it.
    if (size.width === picture.width && size.height === picture.height) return hold(picture);
    try {
      // The `await` matters: without it the `finally` would close the source before the scaled
      // copy is made.
      return hold(await scaled(picture, size));
    } finally {
      picture.close();
    }
  },

  // The source stays held under its own id and the copy gets a new one, so each needs its own
  // `release`.
  async resize({ id, ...size }: Held): Promise<Held> {
    return hold(await scaled(pictures.get(id)!, size));
  },

  encode({ id, type, quality }: { id: number; type: string; quality: number }): Promise<Blob> {
    const picture = pictures.get(id)!;
    const canvas = new OffscreenCanvas(picture.width, picture.height);
    const context = canvas.getContext('2d')!;
    if (type === 'image/jpeg') {
      // JPEG has no transparency, and what was clear would turn black.
      context.fillStyle = '#fff';
      context.fillRect(0, 0, canvas.width, canvas.height);
    }
    context.drawImage(picture, 0, 0);
    // Callers give quality from 0 to 100, the canvas takes 0 to 1: 85 becomes 0.85.
    return canvas.convertToBlob({ type, quality: quality / 100 });
  },

  release(id: number): void {
    pictures.get(id)?.close();
    pictures.delete(id);
  },
};

export type ImageFunctions = typeof functions;

answerCalls(functions);
