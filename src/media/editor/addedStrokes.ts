import type { Point } from './geometry';

interface AnyStroke {
  readonly points: readonly Point[];
}

/** A stroke, or what has been added to one: its first point was painted before then. */
export interface StrokePiece<Stroke extends AnyStroke> {
  readonly stroke: Stroke;
  readonly isContinued: boolean;
}

/** What has to be painted over the strokes of `before`; none when they have to be painted anew. */
export function addedStrokes<Stroke extends AnyStroke>(
  before: readonly Stroke[],
  after: readonly Stroke[],
): StrokePiece<Stroke>[] | undefined {
  if (after.length < before.length) return undefined;
  const firstNew = after.findIndex((stroke, index) => stroke !== before[index]);
  if (firstNew === -1) return [];
  const added = after.slice(firstNew).map((stroke) => ({ stroke, isContinued: false }));
  if (firstNew === before.length) return added;
  const rest = firstNew === before.length - 1 && grownPart(before[firstNew]!, after[firstNew]!);
  return rest ? [{ stroke: rest, isContinued: true }, ...added.slice(1)] : undefined;
}

/** From the last point that the stroke had before. */
function grownPart<Stroke extends AnyStroke>(before: Stroke, after: Stroke): Stroke | undefined {
  const last = before.points.length - 1;
  const hasGrown = before.points[0] === after.points[0] && before.points[last] === after.points[last];
  return hasGrown ? { ...after, points: after.points.slice(last) } : undefined;
}
