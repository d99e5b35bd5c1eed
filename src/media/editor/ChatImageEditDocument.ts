import type { LocalFile } from '@/platform';
import type { Edges, Point } from './geometry';

/**
 * What is done to a picture. Positions and lengths are pixels of the working picture: the source turned first and
 * cropped then. A document never changes; each edit makes a new one, which shares what stayed the same.
 */
export interface ChatImageEditDocument {
  readonly sourceFile: LocalFile;
  /** Clockwise quarter turns. It grows without bound; only the rest modulo 4 counts. */
  readonly rotationQuarter: number;
  /** The kept part of the turned picture, as fractions of its sides. */
  readonly cropRectNormalized?: Edges;
  readonly doodleStrokes: readonly ChatDrawStroke[];
  readonly mosaicStrokes: readonly ChatMosaicStroke[];
  /** Later ones lie over earlier ones, here and among the stickers. */
  readonly textOverlays: readonly ChatTextOverlay[];
  readonly stickerOverlays: readonly ChatStickerOverlay[];
}

export interface ChatDrawStroke {
  readonly points: readonly Point[];
  readonly color: Argb;
  readonly width: number;
}

export interface ChatMosaicStroke {
  readonly points: readonly Point[];
  readonly width: number;
  /**
   * Quarter turns since it was drawn, 0 to 3. The mosaic's blocks don't lie evenly around a point, so that what is
   * hidden stays hidden only when they turn with the picture.
   */
  readonly turns: number;
}

export interface ChatTextOverlay {
  readonly text: string;
  /** The middle of the label. */
  readonly position: Point;
  readonly color: Argb;
  readonly fontSize: number;
}

interface ChatStickerOverlay {
  readonly emoji: string;
  readonly position: Point;
}

/** 8 bits each of alpha, red, green and blue, from the highest to the lowest. */
export type Argb = number;

/** The font size of every sticker. */
export const stickerSize = 88;

export function editDocument(
  sourceFile: LocalFile,
  edits: Partial<Omit<ChatImageEditDocument, 'sourceFile'>> = {},
): ChatImageEditDocument {
  return {
    rotationQuarter: 0,
    doodleStrokes: [],
    mosaicStrokes: [],
    textOverlays: [],
    stickerOverlays: [],
    ...edits,
    sourceFile,
  };
}

export function cssColor(color: Argb): string {
  const [alpha, ...rgb] = channelsOf(color);
  return `rgb(${rgb.join(' ')} / ${alpha / 255})`;
}

export function channelsOf(color: Argb): [alpha: number, red: number, green: number, blue: number] {
  return [(color >>> 24) & 255, (color >>> 16) & 255, (color >>> 8) & 255, color & 255];
}
