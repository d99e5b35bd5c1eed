import { clamp } from '@/base';
import type { ChatImageEditDocument } from './ChatImageEditDocument';
import { type Edges, exact, heightOf, type Point, type Size, widthOf } from './geometry';

/** How far the picture is enlarged beyond its fit, and how far its middle is away from the canvas's. */
export interface Zoom {
  readonly scale: number;
  readonly x: number;
  readonly y: number;
}

export const noZoom: Zoom = { scale: 1, x: 0, y: 0 };

/** Where the canvas shows the working picture. */
export class ChatImageLayout {
  readonly displayRect: Edges;
  readonly zoom: Zoom;

  constructor(
    readonly imageSize: Size,
    readonly viewSize: Size,
    zoom = noZoom,
    private readonly labelUnit = 1,
  ) {
    const { width, height } = viewSize;
    if (Math.min(imageSize.width, imageSize.height, width, height) <= 0) {
      this.displayRect = { left: 0, top: 0, right: width, bottom: height };
      this.zoom = noZoom;
      return;
    }
    const fit = Math.min(width / imageSize.width, height / imageSize.height);
    const halfWidth = (imageSize.width * fit * zoom.scale) / 2;
    const halfHeight = (imageSize.height * fit * zoom.scale) / 2;
    // The picture leaves no gap at a side as long as it is large enough to fill the canvas.
    const freeX = Math.max(0, halfWidth - width / 2);
    const freeY = Math.max(0, halfHeight - height / 2);
    this.zoom = { scale: zoom.scale, x: clamp(zoom.x, -freeX, freeX), y: clamp(zoom.y, -freeY, freeY) };
    const x = width / 2 + this.zoom.x;
    const y = height / 2 + this.zoom.y;
    this.displayRect = {
      left: x - halfWidth,
      top: y - halfHeight,
      right: x + halfWidth,
      bottom: y + halfHeight,
    };
  }

  /** Canvas pixels for one pixel of the picture. */
  get scale(): number {
    return this.imageSize.width > 0 ? widthOf(this.displayRect) / this.imageSize.width : 0;
  }

  /** Canvas pixels for one pixel of a text's or sticker's size. */
  get labelScale(): number {
    return this.scale * this.labelUnit;
  }

  imageToView({ x, y }: Point): Point {
    const { width, height } = this.imageSize;
    if (width <= 0 || height <= 0) return { x: 0, y: 0 };
    const { left, top } = this.displayRect;
    return {
      x: left + (x / width) * widthOf(this.displayRect),
      y: top + (y / height) * heightOf(this.displayRect),
    };
  }

  /** A point beside the picture lands on its nearest edge. */
  viewToImage({ x, y }: Point): Point {
    const shownWidth = widthOf(this.displayRect);
    const shownHeight = heightOf(this.displayRect);
    if (shownWidth <= 0 || shownHeight <= 0) return { x: 0, y: 0 };
    const { width, height } = this.imageSize;
    return {
      x: exact(clamp(((x - this.displayRect.left) / shownWidth) * width, 0, width)),
      y: exact(clamp(((y - this.displayRect.top) / shownHeight) * height, 0, height)),
    };
  }

  viewStrokeWidthToImage(width: number): number {
    return this.scale > 0 ? width / this.scale : width;
  }
}

/** The size of the source, turned and cropped as the document says. Not rounded. */
export function workingSize(
  { width, height }: Size,
  { rotationQuarter, cropRectNormalized: crop }: ChatImageEditDocument,
): Size {
  const turned = rotationQuarter % 2 === 0 ? { width, height } : { width: height, height: width };
  if (!crop) return turned;
  return { width: turned.width * widthOf(crop), height: turned.height * heightOf(crop) };
}
