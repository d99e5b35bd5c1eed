import { clamp } from '@/base';
import type { ChatImageEditDocument } from './ChatImageEditDocument';
import { type Edges, exact, heightOf, type Point, type Size, widthOf } from './geometry';

/** The document cut to a part of its working picture, given as fractions of the picture's `size`. */
export function cropDocument(
  document: ChatImageEditDocument,
  part: Edges,
  { width, height }: Size,
): ChatImageEditDocument {
  const shift = ({ x, y }: Point): Point => ({
    x: exact(x - part.left * width),
    y: exact(y - part.top * height),
  });
  /** A point outside the kept part lands on its edge. */
  const move = (point: Point): Point => {
    const { x, y } = shift(point);
    return { x: clamp(x, 0, widthOf(part) * width), y: clamp(y, 0, heightOf(part) * height) };
  };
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
      // Points outside stay there: moved to the edge, they would leave bare a part of what they hid.
      points: stroke.points.map(shift),
    })),
    textOverlays: document.textOverlays.map((text) => ({ ...text, position: move(text.position) })),
    stickerOverlays: document.stickerOverlays.map((sticker) => ({
      ...sticker,
      position: move(sticker.position),
    })),
  };
}
