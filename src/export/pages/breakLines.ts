/*
 * Sets runs of text and inline pictures into lines no wider than given, with each piece's distance
 * from the line's start. Text is first split into words that must stay together, and these are
 * then placed one after another. A line break in the text begins a new line, so there is at least
 * one line even for empty text.
 */
import type { TextRun } from './CaptureRow';

interface LinePiece extends TextRun {
  /** From the line's start. */
  left: number;
}

interface TextLine {
  pieces: LinePiece[];
  width: number;
}

type Measure = (text: string) => number;

const graphemes = new Intl.Segmenter('zh', { granularity: 'grapheme' });
/** What stands together as a word. */
const inWord = /^[\u0021-\u007e\u00a1-\u1fff]+$/;
const blank = /^[^\S\n]$/;
const neverFirst = /^[，。！？、；：）》〉」』】”’…—～,.!?;:)\]}%]$/;
const neverLast = /^[（《〈「『【“‘([{]$/;

/** Breaks a text as wide as `width` as Chinese is set: between any two characters, but not within a word. */
export function breakLines(
  runs: readonly TextRun[],
  width: number,
  measure: Measure,
  emojiWidth: number,
): TextLine[] {
  const lines: TextLine[] = [{ pieces: [], width: 0 }];
  const add = (text: string, pieceWidth: number, picture?: string) => {
    let line = lines.at(-1)!;
    // An empty line takes anything, however wide, so no line is left empty before an overwide
    // piece.
    if (line.width > 0 && line.width + pieceWidth > width) {
      // Blanks at the end of a line take no room.
      if (blank.test(text)) return;
      line = { pieces: [], width: 0 };
      lines.push(line);
    }
    const last = line.pieces.at(-1);
    // Neighbouring text becomes one piece; pictures stay apart, since each is drawn by itself.
    if (last && !last.picture && !picture) last.text += text;
    else line.pieces.push({ text, picture, left: line.width });
    line.width += pieceWidth;
  };
  for (const { text, picture } of runs) {
    if (picture) {
      add(text, emojiWidth, picture);
      continue;
    }
    for (const word of wordsOf(text)) {
      if (word === '\n') {
        lines.push({ pieces: [], width: 0 });
        continue;
      }
      const wordWidth = measure(word);
      if (wordWidth <= width) add(word, wordWidth);
      else for (const { segment } of graphemes.segment(word)) add(segment, measure(segment));
    }
  }
  return lines;
}

function wordsOf(text: string): string[] {
  const words: string[] = [];
  // "\r\n" would be a single grapheme and never equal the '\n' that breakLines() looks for.
  for (const { segment } of graphemes.segment(text.replace(/\r\n?/g, '\n'))) {
    // The '\n' at the start counts as whitespace, so the first segment is never glued to a word
    // that isn't there.
    const before = words.at(-1)?.at(-1) ?? '\n';
    const isGlued =
      !/\s/.test(before + segment) &&
      (neverFirst.test(segment) || neverLast.test(before) || (inWord.test(segment) && inWord.test(before)));
    if (isGlued) words[words.length - 1] += segment;
    else words.push(segment);
  }
  return words;
}
