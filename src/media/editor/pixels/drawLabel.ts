/*
 * Centres a text or an emoji, of one or more lines, on a point of a canvas. The lines share one
 * left edge, which lies on a whole pixel.
 */
import { type Argb, cssColor } from '../ChatImageEditDocument';
import type { Point } from '../geometry';
import { type LabelKind, labelFont, layOutLabel } from '../labels';

const weight = 500;

/** Writes a text with its middle at the position. */
export function drawLabel(
  context: OffscreenCanvasRenderingContext2D,
  kind: LabelKind,
  text: string,
  position: Point,
  color: Argb,
  fontSize: number,
): void {
  if (!text) return;
  const { lines, lineHeight, ascent, width, height } = layOutLabel(kind, text, fontSize, weight);
  // A width of 40.3 counts as 41, so around x 100 the left edge is 79.5, rounded to 80.
  const left = roundAway(position.x - Math.max(1, Math.ceil(width)) / 2);
  const top = roundAway(position.y - Math.max(1, Math.ceil(height)) / 2);
  // The layout was measured on a context of its own; its numbers hold here only with the same
  // font.
  context.font = labelFont(kind, fontSize, weight);
  context.fillStyle = cssColor(color);
  lines.forEach((line, index) => {
    context.fillText(line, left, top + ascent + index * lineHeight);
  });
}

/** Halves go away from zero. */
function roundAway(value: number): number {
  // `Math.round` alone would take -2.5 to -2, this gives -3.
  return Math.sign(value) * Math.round(Math.abs(value));
}
