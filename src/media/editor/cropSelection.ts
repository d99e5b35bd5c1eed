import { clamp } from '@/base';
import { distance, type Edges, heightOf, type Point, widthOf } from './geometry';

export type CropHandle = 'topLeft' | 'topRight' | 'bottomLeft' | 'bottomRight' | 'move';

/** The least side of a picture that can be cropped, and the least distance of an edge from the opposite side. */
const leastSide = 48;
const cornerReach = 28;
const edgeWidth = 12;

/** The selection of the whole picture; none when it is shown too small to be cropped. */
export function wholeSelection(display: Edges): Edges | undefined {
  return widthOf(display) >= leastSide && heightOf(display) >= leastSide ? display : undefined;
}

export function hitCropHandle(selection: Edges, point: Point): CropHandle | undefined {
  const { left, top, right, bottom } = selection;
  const corners: [CropHandle, number, number][] = [
    ['topLeft', left, top],
    ['topRight', right, top],
    ['bottomLeft', left, bottom],
    ['bottomRight', right, bottom],
  ];
  const corner = corners.find(([, x, y]) => distance(point, { x, y }) < cornerReach);
  if (corner) return corner[0];
  const isInside =
    point.x >= left + edgeWidth &&
    point.x < right - edgeWidth &&
    point.y >= top + edgeWidth &&
    point.y < bottom - edgeWidth;
  return isInside ? 'move' : undefined;
}

const movedEdges: Record<CropHandle, readonly (keyof Edges)[]> = {
  topLeft: ['left', 'top'],
  topRight: ['right', 'top'],
  bottomLeft: ['left', 'bottom'],
  bottomRight: ['right', 'bottom'],
  move: ['left', 'top', 'right', 'bottom'],
};

/** The selection `start` after its handle was dragged by `by`. Each edge is held for itself. */
export function dragSelection(start: Edges, handle: CropHandle, by: Point, display: Edges): Edges {
  const moved = { ...start };
  for (const edge of movedEdges[handle]) moved[edge] += edge === 'left' || edge === 'right' ? by.x : by.y;
  return {
    left: clamp(moved.left, display.left, display.right - leastSide),
    top: clamp(moved.top, display.top, display.bottom - leastSide),
    right: clamp(moved.right, display.left + leastSide, display.right),
    bottom: clamp(moved.bottom, display.top + leastSide, display.bottom),
  };
}

/** The selected part as fractions of the picture. */
export function selectedPart(selection: Edges, display: Edges): Edges {
  const across = (x: number) => clamp((x - display.left) / widthOf(display), 0, 1);
  const down = (y: number) => clamp((y - display.top) / heightOf(display), 0, 1);
  return {
    left: across(selection.left),
    top: down(selection.top),
    right: across(selection.right),
    bottom: down(selection.bottom),
  };
}

/** Neither next to nothing nor practically the whole picture. */
export function isWorthCropping(part: Edges): boolean {
  const width = widthOf(part);
  const height = heightOf(part);
  if (width < 0.05 || height < 0.05) return false;
  return !(width > 0.98 && height > 0.98 && part.left < 0.01 && part.top < 0.01);
}
