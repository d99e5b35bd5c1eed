import { clamp } from '@/base';
import type { PixelSize } from '@/platform';

export interface Point {
  x: number;
  y: number;
}

/** How a picture lies on the screen, against the box that it opens in. The middles are together at 0, 0. */
export interface Zoom extends Point {
  scale: number;
}

/** A picture as it opens: its size on the screen, and how far it may shrink and grow from there. */
export interface Box extends PixelSize {
  start: Zoom;
  least: number;
  most: number;
}

/** From this scale on, the picture has the finger to itself. */
const zoomedFrom = 1.08;

export const isZoomedIn = ({ scale }: Zoom) => scale > zoomedFrom;

/**
 * Clearly taller than the screen held upright, such as a long screenshot: it is read from the top, as wide as the
 * screen.
 */
function isLongImage(picture: PixelSize, { width, height }: PixelSize): boolean {
  const upright = Math.max(width, height) / Math.min(width, height);
  return picture.height / picture.width > upright * 1.02;
}

export function boxOf(picture: PixelSize, screen: PixelSize): Box {
  const scales = [screen.width / picture.width, screen.height / picture.height];
  const contain = Math.min(...scales);
  const cover = Math.max(...scales);
  const isLong = isLongImage(picture, screen);
  const opening = isLong ? screen.width / picture.width : contain;
  const height = picture.height * opening;
  return {
    width: picture.width * opening,
    height,
    start: { scale: 1, x: 0, y: isLong ? (height - screen.height) / 2 : 0 },
    least: (contain * 0.35) / opening,
    most: (cover * 5) / opening,
  };
}

/** The nearest place that leaves no gap at an edge where there is picture to show. */
export function withinScreen({ scale, x, y }: Zoom, box: PixelSize, screen: PixelSize): Zoom {
  const reachX = Math.max(0, (box.width * scale - screen.width) / 2);
  const reachY = Math.max(0, (box.height * scale - screen.height) / 2);
  return { scale, x: clamp(x, -reachX, reachX), y: clamp(y, -reachY, reachY) };
}

/** Scales by keeping what lay under one place of the screen under another. Places count from the screen's middle. */
export function scaledAround(zoom: Zoom, scale: number, from: Point, to = from): Zoom {
  const ratio = scale / zoom.scale;
  return { scale, x: to.x - (from.x - zoom.x) * ratio, y: to.y - (from.y - zoom.y) * ratio };
}
