/*
 * Works out where a source's pixels land in the working picture. The turn comes first and the crop
 * is measured on the turned picture, so the matrix turns the source and then shifts the crop's
 * corner to the origin.
 */
import { clamp } from '@/base';
import type { ChatImageEditDocument } from '../ChatImageEditDocument';
import { type Edges, heightOf, type Size, widthOf } from '../geometry';

/** How a source becomes the working picture. */
export type Geometry = Pick<ChatImageEditDocument, 'rotationQuarter' | 'cropRectNormalized'>;

interface Placement extends Size {
  /** Leads from the source's pixels to those of the working picture, as the six numbers of a canvas. */
  readonly transform: [number, number, number, number, number, number];
}

export function placeSource(
  { width, height }: Size,
  { rotationQuarter, cropRectNormalized }: Geometry,
): Placement {
  // The second remainder brings negative counts into 0 to 3: -1 gives 3, and 5 gives 1.
  const quarter = ((rotationQuarter % 4) + 4) % 4;
  const size = quarter % 2 === 0 ? { width, height } : { width: height, height: width };
  const part = cropRectNormalized ? cropPixels(size, cropRectNormalized) : { x: 0, y: 0, ...size };
  // One matrix for each quarter. After one quarter, a source point (x, y) lies at (height - y, x).
  const turns: [number, number, number, number, number, number][] = [
    [1, 0, 0, 1, 0, 0],
    [0, 1, -1, 0, height, 0],
    [-1, 0, 0, -1, width, height],
    [0, -1, 1, 0, 0, width],
  ];
  const [a, b, c, d, x, y] = turns[quarter]!;
  return { width: part.width, height: part.height, transform: [a, b, c, d, x - part.x, y - part.y] };
}

function cropPixels({ width, height }: Size, crop: Edges): Size & { x: number; y: number } {
  // Stops one pixel short of the edge, so that the part keeps a width of at least 1.
  const x = clamp(Math.round(crop.left * width), 0, width - 1);
  const y = clamp(Math.round(crop.top * height), 0, height - 1);
  return {
    x,
    y,
    width: clamp(Math.round(widthOf(crop) * width), 1, width - x),
    height: clamp(Math.round(heightOf(crop) * height), 1, height - y),
  };
}
