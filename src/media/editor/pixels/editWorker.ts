/*
 * Decodes a picture once and answers three calls about it: a scaled preview, the patch changed by
 * new mosaics, and the finished PNG. `place` puts the decoded picture on a canvas by its geometry,
 * and the strokes then work on the pixels read back from there. The calls share the decoded source
 * and the full-size pixels with mosaics, so `hide` builds on what the last `preview` or `hide`
 * left behind. Doodles and labels appear in the finished picture only.
 */
import { answerCalls } from '@/base';
import type { StrokePiece } from '../addedStrokes';
import { type ChatImageEditDocument, type ChatMosaicStroke, stickerSize } from '../ChatImageEditDocument';
import { type Size, unionOf } from '../geometry';
import { labelUnit } from '../labels';
import { applyDoodleStroke } from './doodle';
import { drawLabel } from './drawLabel';
import { applyMosaicStroke, mosaicCell } from './mosaic';
import { type Geometry, placeSource } from './placement';

export type MosaicPiece = StrokePiece<ChatMosaicStroke>;

/** The working picture scaled down, and its full size. */
export interface Preview extends Size {
  readonly picture: ImageBitmap;
}

/** A part of the preview, in pixels of the working picture. */
export interface Patch {
  readonly picture: ImageBitmap;
  readonly x: number;
  readonly y: number;
}

/**
 * Holds the promise rather than the bitmap, so calls that overlap share one decoding. While it is
 * set, the blob of a later call is not looked at: all calls have to be about the same picture.
 */
let source: Promise<ImageBitmap> | undefined;
/** The working picture with its mosaics, for the preview. Kept only while there are any. */
let hidden: ImageData | undefined;

const white = 0xffffffff;

function decoded(blob: Blob): Promise<ImageBitmap> {
  source ??= createImageBitmap(blob, { imageOrientation: 'from-image' }).catch(() => {
    // Forgetting the failure lets the next call try again.
    source = undefined;
    throw new Error('无法读取图片');
  });
  return source;
}

function place(picture: ImageBitmap, geometry: Geometry, scale: number): OffscreenCanvasRenderingContext2D {
  const { width, height, transform } = placeSource(picture, geometry);
  const canvas = new OffscreenCanvas(
    Math.max(1, Math.round(width * scale)),
    Math.max(1, Math.round(height * scale)),
  );
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  // At full size the pixels are to be taken over as they are, without blending neighbours.
  context.imageSmoothingEnabled = scale !== 1;
  context.imageSmoothingQuality = 'high';
  // Taken from the rounded canvas, not from `scale`, so that the picture fills it to the edge: a
  // width of 1001 at 0.5 gives a canvas of 501 and a factor of 501 / 1001.
  context.scale(canvas.width / width, canvas.height / height);
  context.transform(...transform);
  context.drawImage(picture, 0, 0);
  // Whatever is drawn later, such as labels, is placed in pixels of the canvas.
  context.resetTransform();
  return context;
}

function pixelsOf(context: OffscreenCanvasRenderingContext2D): ImageData {
  return context.getImageData(0, 0, context.canvas.width, context.canvas.height);
}

const functions = {
  /** The whole working picture with its mosaics, scaled down to `maxSide`. */
  async preview({
    blob,
    geometry,
    mosaics,
    maxSide,
  }: {
    blob: Blob;
    geometry: Geometry;
    mosaics: readonly ChatMosaicStroke[];
    maxSide: number;
  }): Promise<Preview> {
    const picture = await decoded(blob);
    hidden = undefined;
    const { width, height } = placeSource(picture, geometry);
    // Never enlarges: 4000 by 3000 with a `maxSide` of 1000 gives 0.25, but 800 by 600 stays at 1.
    const scale = Math.min(1, maxSide / Math.max(width, height));
    if (mosaics.length === 0) {
      return { picture: place(picture, geometry, scale).canvas.transferToImageBitmap(), width, height };
    }
    // Mosaics are painted at full size and shrunk afterwards, since strokes and blocks are
    // measured in pixels of the working picture.
    hidden = pixelsOf(place(picture, geometry, 1));
    const cell = mosaicCell(picture);
    for (const stroke of mosaics) applyMosaicStroke(hidden, stroke, cell);
    return {
      picture: await createImageBitmap(hidden, {
        resizeWidth: Math.max(1, Math.round(width * scale)),
        resizeHeight: Math.max(1, Math.round(height * scale)),
        resizeQuality: 'high',
      }),
      width,
      height,
    };
  },

  /** Adds mosaics to the picture of the last preview and gives the part that changed, if any did. */
  async hide({
    blob,
    geometry,
    pieces,
  }: {
    blob: Blob;
    geometry: Geometry;
    pieces: readonly MosaicPiece[];
  }): Promise<Patch | undefined> {
    const source = await decoded(blob);
    // Unset after a preview without mosaics, and after `render`. It then starts from the bare
    // picture, so mosaics painted earlier come back only through `preview`. When it is set,
    // `geometry` is not used and must be that of the last preview.
    hidden ??= pixelsOf(place(source, geometry, 1));
    const cell = mosaicCell(source);
    const areas = pieces.flatMap(
      ({ stroke, isContinued }) => applyMosaicStroke(hidden!, stroke, cell, isContinued) ?? [],
    );
    if (areas.length === 0) return undefined;
    const { left, top, right, bottom } = areas.reduce(unionOf);
    const canvas = new OffscreenCanvas(right - left, bottom - top);
    // The negative offset brings the changed area to the canvas's corner: an area from 54 to 67 is
    // drawn at -54 and fills 0 to 13.
    canvas.getContext('2d')!.putImageData(hidden, -left, -top, left, top, canvas.width, canvas.height);
    return { picture: canvas.transferToImageBitmap(), x: left, y: top };
  },

  /** The finished picture as a PNG. */
  async render({
    blob,
    edits,
  }: {
    blob: Blob;
    edits: Omit<ChatImageEditDocument, 'sourceFile'>;
  }): Promise<Blob> {
    const picture = await decoded(blob);
    // The memory is needed for the result.
    hidden = undefined;
    const context = place(picture, edits, 1);
    const { canvas } = context;
    // Mosaics go first, so that they average the picture and not the doodles, which stay sharp on
    // top. Without strokes the pixels need not be read and written back.
    if (edits.mosaicStrokes.length + edits.doodleStrokes.length > 0) {
      const pixels = pixelsOf(context);
      const cell = mosaicCell(picture);
      for (const stroke of edits.mosaicStrokes) applyMosaicStroke(pixels, stroke, cell);
      for (const stroke of edits.doodleStrokes) applyDoodleStroke(pixels, stroke);
      // Replaces the whole canvas, so labels can only be drawn after it.
      context.putImageData(pixels, 0, 0);
    }
    // Measured on the source, so a crop doesn't change the size of labels: a longest side of 4000
    // gives 4, and a font size of 24 becomes 96.
    const unit = labelUnit(picture);
    for (const { text, position, color, fontSize } of edits.textOverlays) {
      drawLabel(context, 'text', text, position, color, fontSize * unit);
    }
    for (const { emoji, position } of edits.stickerOverlays) {
      drawLabel(context, 'emoji', emoji, position, white, stickerSize * unit);
    }
    return canvas.convertToBlob({ type: 'image/png' });
  },
};

export type EditFunctions = typeof functions;

answerCalls(functions);
