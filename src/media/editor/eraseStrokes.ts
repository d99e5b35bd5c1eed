import type { ChatDrawStroke } from './ChatImageEditDocument';
import { distance, type Point } from './geometry';

/** In pixels of the picture. */
const rounding = 1e-3;

/** Takes away every part of the strokes within `radius` of `centre`. A stroke cut in its middle becomes two. */
export function eraseStrokes(
  strokes: readonly ChatDrawStroke[],
  centre: Point,
  radius: number,
): readonly ChatDrawStroke[] {
  const left = strokes.flatMap((stroke) => eraseStroke(stroke, centre, radius));
  return left.length === strokes.length && left.every((stroke, index) => stroke === strokes[index])
    ? strokes
    : left;
}

function eraseStroke(stroke: ChatDrawStroke, centre: Point, radius: number): ChatDrawStroke[] {
  // An end that was cut at this very edge must not count as within it by a rounding error.
  const isErased = (point: Point) => distance(point, centre) <= radius - rounding;
  const { points } = stroke;
  const parts: Point[][] = [];
  let part: Point[] = [];
  const endPart = () => {
    if (part.length > 0) parts.push(part);
    part = [];
  };
  let isCut = false;
  points.forEach((point, index) => {
    const before = points[index - 1];
    const gap = before && crossing(before, point, centre, radius);
    if (gap) {
      isCut = true;
      if (!isErased(before)) part.push(gap.enter);
      endPart();
      if (!isErased(point)) part.push(gap.leave);
    }
    if (isErased(point)) {
      isCut = true;
      endPart();
    } else {
      part.push(point);
    }
  });
  endPart();
  return isCut ? parts.filter(hasLength).map((part) => ({ ...stroke, points: part })) : [stroke];
}

/** Cutting again at an earlier cut leaves parts of next to no length. */
function hasLength(part: readonly Point[]): boolean {
  return part.some((point) => distance(point, part[0]!) > rounding);
}

/** Where the way between two points enters and leaves the circle; none when it stays outside. */
function crossing(
  from: Point,
  to: Point,
  centre: Point,
  radius: number,
): { enter: Point; leave: Point } | undefined {
  const along = { x: to.x - from.x, y: to.y - from.y };
  const off = { x: from.x - centre.x, y: from.y - centre.y };
  const a = along.x ** 2 + along.y ** 2;
  const b = along.x * off.x + along.y * off.y;
  const root = b * b - a * (off.x ** 2 + off.y ** 2 - radius ** 2);
  if (a === 0 || root <= 0) return undefined;
  const enter = (-b - Math.sqrt(root)) / a;
  const leave = (-b + Math.sqrt(root)) / a;
  if (leave <= 0 || enter >= 1) return undefined;
  const at = (share: number) => ({ x: from.x + along.x * share, y: from.y + along.y * share });
  return { enter: at(Math.max(0, enter)), leave: at(Math.min(1, leave)) };
}
