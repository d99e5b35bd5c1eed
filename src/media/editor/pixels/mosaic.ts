import { clamp } from '@/base';
import type { ChatMosaicStroke } from '../ChatImageEditDocument';
import { type Edges, type Point, type Size, stepsBetween, turnEdges, turnPoint, unionOf } from '../geometry';
import type { Pixels } from './Pixels';

const blockSide = 12;

function mosaicRadius(width: number): number {
  return Math.round(clamp(width, 8, 80));
}

/** The path with points added wherever the finger was faster than its events: no spot between them stays bare. */
function closedMosaicPath(points: readonly Point[], width: number): Point[] {
  const maxStep = mosaicRadius(width) / 2;
  return points.flatMap((point, index) =>
    index === 0 ? point : stepsBetween(points[index - 1]!, point, maxStep),
  );
}

/**
 * The side of the squares that share a colour. On a large photo a dozen pixels are too few to hide a word. It is
 * the source's size that counts: cropping to what is hidden must not make it clearer.
 */
export function mosaicCell({ width, height }: Size): number {
  return Math.max(blockSide, Math.ceil(Math.max(width, height) / 128));
}

/**
 * Hides what lies under the stroke, and gives the area that changed. With `isContinued`, the first point was painted
 * before and only leads to the next.
 */
export function applyMosaicStroke(
  picture: Pixels,
  { points, width, turns }: ChatMosaicStroke,
  cellSide: number,
  isContinued = false,
): Edges | undefined {
  const radius = mosaicRadius(width);
  // The blocks are laid out in the picture as it stood when the stroke was drawn.
  const toDrawn = (4 - turns) % 4;
  const drawnSize = turnSize(picture, toDrawn);
  const colourOf = (corner: Point, cells: Map<string, Colour>): Colour => {
    const average = (block: Edges) => averageOf(picture, turned(block, turns, drawnSize, turnEdges));
    if (cellSide === blockSide) return average(blockAt(corner, blockSide, drawnSize));
    const cell = {
      x: Math.floor((corner.x + blockSide / 2) / cellSide) * cellSide,
      y: Math.floor((corner.y + blockSide / 2) / cellSide) * cellSide,
    };
    const key = `${cell.x},${cell.y}`;
    const colour = cells.get(key) ?? average(blockAt(cell, cellSide, drawnSize));
    cells.set(key, colour);
    return colour;
  };
  let changed: Edges | undefined;
  for (const point of closedMosaicPath(points, width).slice(isContinued ? 1 : 0)) {
    const drawn = turned(point, toDrawn, picture, turnPoint);
    const cells = new Map<string, Colour>();
    for (const corner of blocksAround(drawn, radius, drawnSize)) {
      const area = turned(blockAt(corner, blockSide + 1, drawnSize), turns, drawnSize, turnEdges);
      fill(picture, area, colourOf(corner, cells));
      changed = changed ? unionOf(changed, area) : area;
    }
  }
  return changed;
}

function* blocksAround({ x, y }: Point, radius: number, { width, height }: Size): Generator<Point> {
  const centreX = Math.round(x);
  const centreY = Math.round(y);
  // After a crop, the finger may have been beside what is left of the picture.
  const isBeside = x < 0 || y < 0 || x > width || y > height;
  for (let dy = -radius; dy <= radius; dy += blockSide) {
    for (let dx = -radius; dx <= radius; dx += blockSide) {
      if (dx * dx + dy * dy > radius * radius) continue;
      if (isBeside && !touches(centreX + dx, width, centreY + dy, height)) continue;
      yield {
        x: clamp(centreX + dx, 0, Math.max(0, width - blockSide)),
        y: clamp(centreY + dy, 0, Math.max(0, height - blockSide)),
      };
    }
  }
}

function touches(x: number, width: number, y: number, height: number): boolean {
  return x + blockSide >= 0 && x < width && y + blockSide >= 0 && y < height;
}

function blockAt({ x, y }: Point, side: number, { width, height }: Size): Edges {
  return { left: x, top: y, right: Math.min(width, x + side), bottom: Math.min(height, y + side) };
}

type Colour = readonly [red: number, green: number, blue: number];

function averageOf({ data, width }: Pixels, { left, top, right, bottom }: Edges): Colour {
  let red = 0;
  let green = 0;
  let blue = 0;
  for (let y = top; y < bottom; y++) {
    for (let at = (y * width + left) * 4; at < (y * width + right) * 4; at += 4) {
      red += data[at]!;
      green += data[at + 1]!;
      blue += data[at + 2]!;
    }
  }
  const count = (right - left) * (bottom - top);
  return [Math.floor(red / count), Math.floor(green / count), Math.floor(blue / count)];
}

function fill({ data, width }: Pixels, { left, top, right, bottom }: Edges, colour: Colour): void {
  for (let y = top; y < bottom; y++) {
    for (let at = (y * width + left) * 4; at < (y * width + right) * 4; at += 4) {
      data[at] = colour[0];
      data[at + 1] = colour[1];
      data[at + 2] = colour[2];
      data[at + 3] = 255;
    }
  }
}

/** Turns a point or an area of a picture along with it. */
function turned<T>(value: T, turns: number, size: Size, turnOnce: (value: T, height: number) => T): T {
  let { width, height } = size;
  let result = value;
  for (let turn = 0; turn < turns; turn++) {
    result = turnOnce(result, height);
    [width, height] = [height, width];
  }
  return result;
}

function turnSize({ width, height }: Size, turns: number): Size {
  return turns % 2 === 0 ? { width, height } : { width: height, height: width };
}
