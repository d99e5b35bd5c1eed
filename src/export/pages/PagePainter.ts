/*
 * Lays out rows, cuts them into sheets and draws these on one canvas that is used again for each
 * sheet. Every add() gives the sheets that are full and holds the last one back, because later
 * rows may still fit on it; finish() gives what is held. The canvas, its font and the held parts
 * are shared, so a call must have ended before the next begins.
 */
import type { CaptureRow } from './CaptureRow';
import {
  above,
  cutIntoSheets,
  ground,
  layOutRows,
  type Part,
  pageHeight,
  pageWidth,
  partsOn,
  type Sheet,
} from './layOutRows';
import { sheetHeight, sheetWidth } from './sheetSize';

/**
 * 975 / 390 = 2.5 drawn pixels for each layout unit, and 552 units of height give the 1380 of a
 * sheet.
 */
const scale = sheetWidth / pageWidth;
/** Of avatars; emoji are smaller still. */
const smallSide = 40;
const font =
  'system-ui, -apple-system, "PingFang SC", "HarmonyOS Sans SC", "MiSans", "Noto Sans SC", "Noto Sans CJK SC", "Source Han Sans SC", "Microsoft YaHei", sans-serif, "Apple Color Emoji", "Noto Color Emoji"';

/** Draws rows onto sheets in the proportions of A4. */
export class PagePainter {
  private readonly canvas = new OffscreenCanvas(sheetWidth, sheetHeight);
  private readonly context = this.canvas.getContext('2d', { willReadFrequently: true })!;
  /** Avatars and emoji, which return again and again. */
  private readonly small = new Map<string, Promise<ImageBitmap | undefined>>();

  /** What is laid out and not drawn yet: more may follow on its sheet. */
  private parts: readonly Part[] = [];
  /**
   * Where the held sheet begins, and below it the height where the next row is set. Both count
   * from the top of the whole chat, not of a sheet.
   */
  private from = 0;
  private height = 0;

  constructor(
    private readonly pictures: ReadonlyMap<string, Blob>,
    private readonly encoding: ImageEncodeOptions,
  ) {}

  /** Sets rows below those before them, and gives the sheets that are full by now. */
  async add(rows: readonly CaptureRow[]): Promise<Blob[]> {
    const measure = (text: string, size: number) => {
      // Text is measured with the same font and weight it is drawn with; otherwise lines would run
      // out of their bubbles.
      this.use(size);
      return this.context.measureText(text).width;
    };
    const added = layOutRows(rows, (picture) => this.pictures.has(picture), measure, this.height);
    const parts = [...this.parts, ...added.parts];
    const sheets = cutIntoSheets(parts, this.from);
    // There has to be a sheet to take, so rows mustn't be empty; paginate() makes no empty page.
    const last = sheets.pop()!;
    // A bubble that began on an earlier sheet is kept from 9 units above `from`. The next cut
    // therefore still finds `from` within a bubble and gives it an edge again.
    this.parts = partsOn(last, parts);
    this.from = last.from;
    this.height = added.height;
    return this.draw(sheets, parts);
  }

  /** The last sheet. */
  finish(): Promise<Blob[]> {
    return this.draw(cutIntoSheets(this.parts, this.from), this.parts);
  }

  private async draw(sheets: readonly Sheet[], parts: readonly Part[]): Promise<Blob[]> {
    const { context } = this;
    const drawn: Blob[] = [];
    for (const sheet of sheets) {
      // Replaces the shift left by the sheet before, so that the ground covers the canvas from its
      // corner.
      context.setTransform(scale, 0, 0, scale, 0, 0);
      context.fillStyle = ground;
      context.fillRect(0, 0, pageWidth, pageHeight);
      // Moves the sheet's top to 10 units below the edge: with a top of 1000, a part at 1030 is
      // drawn at 40, which is pixel 100.
      context.translate(0, above - sheet.top);
      // Parts are drawn one by one in their order, as a bubble has to be painted before the text
      // on it.
      for (const part of partsOn(sheet, parts)) await this.drawPart(part);
      drawn.push(await this.canvas.convertToBlob(this.encoding));
    }
    return drawn;
  }

  private async drawPart(part: Part): Promise<void> {
    const { context } = this;
    const { left, top, width, height } = part;
    switch (part.kind) {
      case 'bubble':
        context.fillStyle = part.color;
        context.beginPath();
        context.roundRect(left, top, width, height, part.radii);
        context.fill();
        return;
      case 'text':
        this.write(part.text, part, part.size, part.color, part.align === 'center');
        return;
      case 'tile':
        context.fillStyle = part.color;
        context.beginPath();
        context.roundRect(left, top, width, height, 4);
        context.fill();
        this.write(part.letter, part, 16, '#ffffff', true, 600);
        return;
      case 'picture': {
        const isSmall = width <= smallSide;
        const picture = await (isSmall ? this.smallPicture(part.picture) : this.read(part.picture, width));
        // The fallback is a letter tile for an avatar and text for emoji and sent pictures. None
        // of these is a picture itself, so this goes only one step deep.
        if (!picture) return this.drawPart(part.fallback);
        context.save();
        context.beginPath();
        context.roundRect(left, top, width, height, part.radius);
        context.clip();
        context.drawImage(picture, left, top, width, height);
        // Takes the clip away again; without this, all later parts would be cut to this picture's
        // outline.
        context.restore();
        // Small pictures stay in the map for later rows, and a closed bitmap can't be drawn again.
        if (!isSmall) picture.close();
      }
    }
  }

  private write(
    text: string,
    { left, top, width, height }: Pick<Part, 'left' | 'top' | 'width' | 'height'>,
    size: number,
    color: string,
    isCentred: boolean,
    weight = 400,
  ): void {
    const { context } = this;
    this.use(size, weight);
    context.fillStyle = color;
    context.textAlign = isCentred ? 'center' : 'left';
    // The middle of Chinese characters; "middle" itself follows each font's own idea.
    context.fillText(text, isCentred ? left + width / 2 : left, top + height / 2 + size * 0.36);
  }

  private use(size: number, weight = 400): void {
    this.context.font = `${weight} ${size}px ${font}`;
  }

  private smallPicture(picture: string): Promise<ImageBitmap | undefined> {
    // The promise is kept even when it gives undefined, so an unreadable avatar is tried only
    // once. Emoji share the avatars' side of 40.
    const known = this.small.get(picture) ?? this.read(picture, smallSide);
    this.small.set(picture, known);
    return known;
  }

  /** The middle of a picture as a square; none when it can't be read. */
  private async read(picture: string, side: number): Promise<ImageBitmap | undefined> {
    let whole: ImageBitmap;
    try {
      whole = await createImageBitmap(this.pictures.get(picture)!, { imageOrientation: 'from-image' });
    } catch {
      return undefined;
    }
    const { width, height } = whole;
    const shorter = Math.min(width, height);
    // A picture of 300 × 201 gives a square of 201 that begins 49 from the left, as the shift
    // drops the half.
    const [left, top] = [(width - shorter) >> 1, (height - shorter) >> 1];
    // A side of 160 becomes 400 pixels, just what the canvas shows after scaling.
    const [resizeWidth, resizeHeight] = [side * scale, side * scale];
    const size = { resizeWidth, resizeHeight, resizeQuality: 'high' } as const;
    const middle = await createImageBitmap(whole, left, top, shorter, shorter, size);
    whole.close();
    return middle;
  }
}
