import { clamp } from '@/base';
import type { ChatImageEditDocument } from './ChatImageEditDocument';
import { type Edges, exact, heightOf, type Point, type Size, widthOf } from './geometry';
import { closedMosaicPath } from './pixels/mosaic';

/** The document cut to a part of its working picture, given as fractions of the picture's `size`. */
export function cropDocument(
  document: ChatImageEditDocument,
  part: Edges,
  { width, height }: Size,
): ChatImageEditDocument {
  /** A point outside the kept part lands on its edge. */
  const move = ({ x, y }: Point): Point => ({
    x: exact(clamp(x - part.left * width, 0, widthOf(part) * width)),
    y: exact(clamp(y - part.top * height, 0, heightOf(part) * height)),
  });
  const before = document.cropRectNormalized ?? { left: 0, top: 0, right: 1, bottom: 1 };
  return {
    ...document,
    cropRectNormalized: {
      left: exact(before.left + part.left * widthOf(before)),
      top: exact(before.top + part.top * heightOf(before)),
      right: exact(before.left + part.right * widthOf(before)),
      bottom: exact(before.top + part.bottom * heightOf(before)),
    },
    doodleStrokes: document.doodleStrokes.map((stroke) => ({ ...stroke, points: stroke.points.map(move) })),
    mosaicStrokes: document.mosaicStrokes.map((stroke) => ({
      ...stroke,
      // Closed before points move to the edge: the way between two of them would bend and leave bare what it hid.
      points: closedMosaicPath(stroke.points, stroke.width).map(move),
    })),
    textOverlays: document.textOverlays.map((text) => ({ ...text, position: move(text.position) })),
    stickerOverlays: document.stickerOverlays.map((sticker) => ({
      ...sticker,
      position: move(sticker.position),
    })),
  };
}
