import type { Size } from './geometry';

interface Label extends Size {
  readonly lines: readonly string[];
  readonly lineHeight: number;
  /** From a line's top to the foot of its letters. */
  readonly ascent: number;
}

// Workers don't see the theme's variables.
const emojiFamily = '"Apple Color Emoji", "Noto Color Emoji", "Segoe UI Emoji", sans-serif';
const textFamily = `system-ui, -apple-system, "PingFang SC", "HarmonyOS Sans SC", MiSans, "Noto Sans SC", "Noto Sans CJK SC", "Source Han Sans SC", "Microsoft YaHei", sans-serif, "Apple Color Emoji", "Noto Color Emoji"`;

export type LabelKind = 'text' | 'emoji';

export function labelFont(kind: LabelKind, fontSize: number, weight: number): string {
  return `${weight} ${fontSize}px ${kind === 'emoji' ? emojiFamily : textFamily}`;
}

/**
 * How many pixels of the picture one pixel of a label takes. Labels are sized for pictures as chats carry them; on
 * a photo straight from the camera they would be specks.
 */
export function labelUnit({ width, height }: Size): number {
  const longest = Math.max(width, height);
  return longest > 2000 ? longest / 1000 : 1;
}

let context: OffscreenCanvasRenderingContext2D | undefined;

/** The text laid out without a limit to its width. */
export function layOutLabel(kind: LabelKind, text: string, fontSize: number, weight: number): Label {
  context ??= new OffscreenCanvas(1, 1).getContext('2d')!;
  context.font = labelFont(kind, fontSize, weight);
  const lines = text.split('\n');
  const measures = lines.map((line) => context!.measureText(line));
  const { fontBoundingBoxAscent: ascent, fontBoundingBoxDescent: descent } = measures[0]!;
  const lineHeight = ascent + descent;
  return {
    lines,
    lineHeight,
    ascent,
    width: Math.max(...measures.map(({ width }) => width)),
    height: lineHeight * lines.length,
  };
}
