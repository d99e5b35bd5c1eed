export interface Point {
  readonly x: number;
  readonly y: number;
}

export interface Size {
  readonly width: number;
  readonly height: number;
}

export interface Edges {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

export const widthOf = ({ left, right }: Edges): number => right - left;
export const heightOf = ({ top, bottom }: Edges): number => bottom - top;

export function distance(a: Point, b: Point): number {
  return Math.hypot(a.x - b.x, a.y - b.y);
}

/** Points on the way from `from`, which is left out, to `to`, none further than `maxStep` from the one before. */
export function stepsBetween(from: Point, to: Point, maxStep: number): Point[] {
  const count = Math.max(1, Math.ceil(distance(from, to) / maxStep));
  return Array.from({ length: count }, (_, index) => {
    const share = (index + 1) / count;
    return share === 1 ? to : { x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share };
  });
}

/** Where a point lands when the area around it, `height` high, is turned clockwise by a quarter. */
export function turnPoint({ x, y }: Point, height: number): Point {
  return { x: exact(height - y), y: x };
}

export function turnEdges({ left, top, right, bottom }: Edges, height: number): Edges {
  return { left: exact(height - bottom), top: left, right: exact(height - top), bottom: right };
}

/** Without the far digits of floating point, so that four quarter turns lead back to the very same number. */
export function exact(value: number): number {
  return Math.round(value * 1e9) / 1e9;
}

/** The smallest area that holds both. */
export function unionOf(a: Edges, b: Edges): Edges {
  return {
    left: Math.min(a.left, b.left),
    top: Math.min(a.top, b.top),
    right: Math.max(a.right, b.right),
    bottom: Math.max(a.bottom, b.bottom),
  };
}
