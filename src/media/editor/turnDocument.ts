/*
 * Turns the crop, strokes, texts and stickers along with the quarter count, so that they keep
 * their place on the picture. The document passed in is left as it was: a copy with new lists is
 * returned.
 */
import type { ChatImageEditDocument } from './ChatImageEditDocument';
import { type Point, type Size, turnEdges, turnPoint } from './geometry';

/** The document turned clockwise by a quarter, with all that lies on the picture. `size` is the size before. */
export function turnDocument(document: ChatImageEditDocument, { height }: Size): ChatImageEditDocument {
  const crop = document.cropRectNormalized;
  // The height from before the turn serves every point, whereas the crop, being normalized, turns
  // without a size.
  const turn = (point: Point) => turnPoint(point, height);
  return {
    ...document,
    rotationQuarter: document.rotationQuarter + 1,
    cropRectNormalized: crop && turnEdges(crop, 1),
    doodleStrokes: document.doodleStrokes.map((stroke) => ({ ...stroke, points: stroke.points.map(turn) })),
    mosaicStrokes: document.mosaicStrokes.map((stroke) => ({
      ...stroke,
      points: stroke.points.map(turn),
      turns: (stroke.turns + 1) % 4,
    })),
    textOverlays: document.textOverlays.map((text) => ({ ...text, position: turn(text.position) })),
    stickerOverlays: document.stickerOverlays.map((sticker) => ({
      ...sticker,
      position: turn(sticker.position),
    })),
  };
}
