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
const bubblePadding = 9;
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
  /** Where the next row begins. */
  height: number;
}

interface Span {
  top: number;
  bottom: number;
}

export interface Sheet {
  /** Where its free room begins; above `from` when that lies within a bubble, which gets an edge there. */
  top: number;
  from: number;
  to: number;
}

/** The width of a text on one line. */
export type Measure = (text: string, size: number) => number;

/** Where everything stands when the rows are set one below the other from `top` on. `has` tells which pictures there are. */
export function layOutRows(
  rows: readonly CaptureRow[],
  has: (picture: string) => boolean,
  measure: Measure,
  top = 0,
): Layout {
  const parts: Part[] = [];
  let height = top;
  for (const row of rows) {
    const laidOut =
      row.kind === 'notice' ? layOutNotice(row.text, measure) : layOutMessage(row, has, measure);
    for (const part of laidOut.parts) parts.push({ ...part, top: part.top + height });
    height += laidOut.height;
  }
  return { parts, height };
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
    const [padX, padY] = [12, bubblePadding];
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

/**
 * Where the sheets of paper from a height on begin and end, so that no line of text and no picture is cut in two. Each
 * begins with something to see, and so none stays empty.
 */
export function cutIntoSheets(parts: readonly Part[], start = 0): Sheet[] {
  const whole = parts.flatMap(wholeSpans);
  const isInBubble = (at: number) =>
    parts.some(({ kind, top, height }) => kind === 'bubble' && top < at && top + height > at);
  const sheets: Sheet[] = [];
  for (let from = nextFrom(start, parts); from < Number.POSITIVE_INFINITY; ) {
    const top = isInBubble(from) ? from - bubblePadding : from;
    const bottom = top + pageHeight - above - below;
    let to = lastCut(whole, from, bottom);
    if (isInBubble(to)) to = lastCut(whole, from, bottom - bubblePadding);
    sheets.push({ top, from, to });
    from = nextFrom(to, parts);
  }
  return sheets;
}

/** The lowest place down to `limit` where nothing is cut that has to stay whole. */
function lastCut(whole: readonly Span[], from: number, limit: number): number {
  const crossed = whole.filter(({ top, bottom }) => top > from && top < limit && bottom > limit);
  return crossed.length > 0 ? lastCut(whole, from, Math.min(...crossed.map(({ top }) => top))) : limit;
}

/** What of the parts stands on a sheet. Each piece of a bubble has edges of its own. */
export function partsOn({ from, to }: Sheet, parts: readonly Part[]): Part[] {
  return parts.flatMap((part) => {
    const bottom = part.top + part.height;
    if (part.top >= to || bottom <= from) return [];
    if (part.kind !== 'bubble') return part;
    const top = Math.max(part.top, from - bubblePadding);
    return { ...part, top, height: Math.min(bottom, to + bubblePadding) - top };
  });
}

/** Where there is something to see next, from a height on; infinity for nowhere. */
function nextFrom(from: number, parts: readonly Part[]): number {
  const tops = parts.flatMap(({ top, height }) => (top + height > from ? Math.max(top, from) : []));
  return Math.min(...tops);
}

/** What of a part has to stay on one sheet. A long bubble may be cut, but keeps two lines at each end together. */
function wholeSpans({ kind, top, height }: Part): Span[] {
  const bottom = top + height;
  if (kind !== 'bubble' || height <= pictureSide) return [{ top, bottom }];
  const edge = bubblePadding + 2 * bodyLine;
  return [
    { top, bottom: top + edge },
    { top: bottom - edge, bottom },
  ];
}
