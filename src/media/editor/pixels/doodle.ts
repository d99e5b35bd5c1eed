/*
 * Paints a freehand stroke straight into the pixel array of a picture, in place. The points are
 * rounded to whole pixels, and each neighbouring pair becomes a line that is tested pixel by pixel
 * within its bounding box. A stroke without points changes nothing.
 */
import { clamp } from '@/base';
import { type ChatDrawStroke, channelsOf } from '../ChatImageEditDocument';
import type { Point } from '../geometry';
import type { Pixels } from './Pixels';

/** Draws the stroke with round ends and hard edges. */
export function applyDoodleStroke(picture: Pixels, { points, color, width }: ChatDrawStroke): void {
  const thickness = Math.round(clamp(width, 1, 64));
  const pixels = points.map(({ x, y }) => ({ x: Math.round(x), y: Math.round(y) }));
  // A single point has no neighbour, so it becomes a line to itself, which leaves a dot.
  if (pixels.length === 1) drawLine(picture, pixels[0]!, pixels[0]!, thickness, channelsOf(color));
  for (let index = 1; index < pixels.length; index++) {
    drawLine(picture, pixels[index - 1]!, pixels[index]!, thickness, channelsOf(color));
  }
}

/** Paints every pixel whose middle is at most half the thickness away from the line. */
function drawLine(
  { data, width, height }: Pixels,
  from: Point,
  to: Point,
  thickness: number,
  [alpha, red, green, blue]: ReturnType<typeof channelsOf>,
): void {
  const radius = thickness / 2;
  // A line of an odd thickness runs through the middles of its pixels, one of an even thickness between them.
  const shift = thickness % 2 === 0 ? 0.5 : 0;
  const startX = from.x - shift;
  const startY = from.y - shift;
  const alongX = to.x - from.x;
  const alongY = to.y - from.y;
  const lengthSquared = alongX * alongX + alongY * alongY;
  const opacity = alpha / 255;

  // Clipped to the picture: a line wholly outside gives an empty range, and no index runs into
  // another row.
  const top = Math.max(0, Math.ceil(Math.min(startY, startY + alongY) - radius));
  const bottom = Math.min(height - 1, Math.floor(Math.max(startY, startY + alongY) + radius));
  const left = Math.max(0, Math.ceil(Math.min(startX, startX + alongX) - radius));
  const right = Math.min(width - 1, Math.floor(Math.max(startX, startX + alongX) + radius));
  for (let y = top; y <= bottom; y++) {
    for (let x = left; x <= right; x++) {
      const dx = x - startX;
      const dy = y - startY;
      // The nearest place on the line, as a share of its length. Holding it between 0 and 1 makes
      // the ends round, and a length of 0 keeps it at 0 instead of dividing by zero.
      const share = lengthSquared && clamp((dx * alongX + dy * alongY) / lengthSquared, 0, 1);
      const offX = dx - share * alongX;
      const offY = dy - share * alongY;
      if (offX * offX + offY * offY > radius * radius) continue;
      const at = (y * width + x) * 4;
      // The clamped array rounds the result as it is stored.
      data[at] = data[at]! + (red - data[at]!) * opacity;
      data[at + 1] = data[at + 1]! + (green - data[at + 1]!) * opacity;
      data[at + 2] = data[at + 2]! + (blue - data[at + 2]!) * opacity;
      data[at + 3] = data[at + 3]! + (255 - data[at + 3]!) * opacity;
    }
  }
}
