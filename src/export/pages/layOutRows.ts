import { breakLines } from './breakLines';
import type { CaptureRow } from './CaptureRow';

/** In the pixels of a phone that is 390 wide. */
export const pageWidth = 390;
export const pageHeight = 552;
export const ground = '#ededed';

const side = 12;
/** Free room at the top and at the bottom of every sheet. */
export const above = 10;
const below = 12;
const avatarSide = 40;
const pictureSide = 160;
const bodyLine = 15 * 1.45;
const widestBubble = pageWidth * 0.62;
const ink = '#191919';

interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

export type Part = Box &
  (
    | { kind: 'text'; text: string; size: number; color: string; align?: 'center'; weight?: number }
    | { kind: 'picture'; picture: string; radius: number; fallback: Part }
    /** The only kind that may be cut in two. */
    | { kind: 'bubble'; color: string; radii: number[] }
    | { kind: 'tile'; color: string; letter: string }
  );

interface Layout {
  parts: Part[];
  height: number;
}

/** The width of a text on one line. */
export type Measure = (text: string, size: number) => number;

/** Where everything stands when the rows are set one below the other. `has` tells which pictures there are. */
export function layOutRows(
  rows: readonly CaptureRow[],
  has: (picture: string) => boolean,
  measure: Measure,
): Layout {
  const parts: Part[] = [];
  let top = 0;
  for (const row of rows) {
    const laidOut =
      row.kind === 'notice' ? layOutNotice(row.text, measure) : layOutMessage(row, has, measure);
    for (const part of laidOut.parts) parts.push({ ...part, top: part.top + top });
    top += laidOut.height;
  }
  return { parts, height: top };
}

function layOutNotice(text: string, measure: Measure): Layout {
  const lineHeight = 17;
  const width = pageWidth - 2 * side;
  const lines = breakLines([{ text }], width, (piece) => measure(piece, 12), 0);
  const parts = lines.map(({ pieces }, index): Part => {
    const box = { left: side, top: 8 + index * lineHeight, width, height: lineHeight };
    const line = pieces.map((piece) => piece.text).join('');
    return { kind: 'text', ...box, text: line, size: 12, color: '#b2b2b2', align: 'center' };
  });
  return { parts, height: 16 + lines.length * lineHeight };
}

function layOutMessage(
  { isOwn, name, avatar, letter, body }: Extract<CaptureRow, { kind: 'message' }>,
  has: (picture: string) => boolean,
  measure: Measure,
): Layout {
  const rowTop = 6;
  const parts: Part[] = [];
  const avatarBox = {
    left: isOwn ? pageWidth - side - avatarSide : side,
    top: rowTop,
    width: avatarSide,
    height: avatarSide,
  };
  const tile: Part = { kind: 'tile', ...avatarBox, color: isOwn ? '#6bb861' : '#8cadd1', letter };
  parts.push(
    has(avatar) ? { kind: 'picture', ...avatarBox, picture: avatar, radius: 4, fallback: tile } : tile,
  );

  const near = side + avatarSide + 8;
  let top = rowTop;
  if (name) {
    const box = { left: near + 4, top, width: pageWidth - near - 4 - side, height: 15 };
    parts.push({
      kind: 'text',
      ...box,
      text: shortened(name, box.width, measure),
      size: 11,
      color: '#576b95',
    });
    top += 19;
  }
  const place = (width: number) => (isOwn ? pageWidth - near - width : near);

  if ('picture' in body) {
    const { picture } = body;
    const textWidth = measure('[图片]', 15);
    const text = { kind: 'text', text: '[图片]', size: 15, color: ink } as const;
    if (has(picture)) {
      const box = { left: place(pictureSide), top, width: pictureSide, height: pictureSide };
      parts.push({
        kind: 'picture',
        ...box,
        picture,
        radius: 6,
        fallback: { ...box, ...text, align: 'center' },
      });
      top += pictureSide;
    } else {
      parts.push({ ...text, left: place(textWidth), top, width: textWidth, height: bodyLine });
      top += bodyLine;
    }
  } else {
    const runs = body.runs.map((run) => (run.picture && has(run.picture) ? run : { text: run.text }));
    const [padX, padY] = [12, 9];
    const lines = breakLines(runs, widestBubble - 2 * padX, (text) => measure(text, 15), 22);
    const width = Math.max(...lines.map((line) => line.width)) + 2 * padX;
    const height = lines.length * bodyLine + 2 * padY;
    const left = place(width);
    const radii = isOwn ? [8, 8, 2, 8] : [8, 8, 8, 2];
    parts.push({ kind: 'bubble', left, top, width, height, radii, color: isOwn ? '#95ec69' : '#ffffff' });
    lines.forEach(({ pieces }, index) => {
      const lineTop = top + padY + index * bodyLine;
      for (const { text, picture, left: inLine } of pieces) {
        const box = { left: left + padX + inLine, top: lineTop, width: 22, height: bodyLine };
        const asText: Part = { kind: 'text', ...box, text, size: 15, color: ink };
        const square = { left: box.left + 1, top: lineTop + (bodyLine - 20) / 2, width: 20, height: 20 };
        parts.push(picture ? { kind: 'picture', ...square, picture, radius: 0, fallback: asText } : asText);
      }
    });
    top += height;
  }
  return { parts, height: Math.max(top, rowTop + avatarSide) + 6 };
}

function shortened(text: string, width: number, measure: Measure): string {
  if (measure(text, 11) <= width) return text;
  const letters = [...text];
  while (letters.length > 0 && measure(`${letters.join('')}…`, 11) > width) letters.pop();
  return `${letters.join('')}…`;
}

/** Where the sheets of paper begin and end, so that no line of text and no picture is cut in two. */
export function cutIntoSheets({ parts, height }: Layout): { from: number; to: number }[] {
  const whole = parts.filter(({ kind }) => kind !== 'bubble');
  const sheets: { from: number; to: number }[] = [];
  for (let from = 0; from < height; ) {
    let to = Math.min(height, from + pageHeight - above - below);
    for (let cut = true; cut; ) {
      const crossed = whole.filter((part) => part.top > from && part.top < to && part.top + part.height > to);
      cut = to < height && crossed.length > 0;
      if (cut) to = Math.min(...crossed.map(({ top }) => top));
    }
    sheets.push({ from, to });
    from = to;
  }
  return sheets;
}
