import { strFromU8, unzipSync } from 'fflate';
import { describe, expect, it } from 'vitest';
import { breakLines } from './breakLines';
import type { CaptureRow } from './CaptureRow';
import { cutIntoSheets, layOutRows, partsOn } from './layOutRows';
import { estimatedHeight, paginate } from './paginate';
import { writeDocx } from './writeDocx';
import { utf16Text, writePdf } from './writePdf';

const said = (text: string, more: object = {}): CaptureRow => ({
  kind: 'message',
  isOwn: false,
  name: '',
  avatar: '',
  letter: '陈',
  body: { runs: [{ text }] },
  ...more,
});
/** Every character is as wide as the text is high. */
const measure = (text: string, size: number) => [...text].length * size;

it.each([
  ['一二三四五', ['一二三', '四五']],
  ['一二三，四', ['一二', '三，四']],
  ['一二（三）', ['一二', '（三）']],
  ['一 abc d', ['一 ', 'abc', 'd']],
  ['abcdefgh', ['abc', 'def', 'gh']],
  ['一\r\n\n二', ['一', '', '二']],
  ['一二👩‍💻三', ['一二', '👩‍💻', '三']],
])('"%s" breaks where a reader expects it', (text, lines) => {
  // Each character is 1 wide and a line holds 3. In the third case "（三）" is one word of 3, which
  // no longer fits behind "一二" and moves down whole.
  const broken = breakLines([{ text }], 3, (piece) => [...piece].length, 1);
  expect(broken.map(({ pieces }) => pieces.map((piece) => piece.text).join(''))).toEqual(lines);
});

it('draws as many rows at once as are likely to fit', () => {
  // 100 characters at 17 to a line make 6 lines, with 14 around the row and 20 for the bubble.
  expect(estimatedHeight(said('字'.repeat(100)))).toBe(14 + 6 * 22 + 20);
  const rows = Array.from({ length: 50 }, () => said('', { body: { picture: 'a.png' } }));
  // A picture row is estimated at 14 + 168 = 182. Fifteen make 2730, and a sixteenth would pass
  // 2800.
  expect(paginate(rows).map((page) => page.length)).toEqual([15, 15, 15, 5]);
});

it('cuts no line and no picture between two sheets, and leaves no bubble without its edge', () => {
  // The first bubble has 14 characters to a line, so 65 lines and a height of about 1432, which
  // has to be cut more than once. The later rows grow by 5 characters each, so that sheets end at
  // many different places.
  const rows = [
    said('字'.repeat(900)),
    said('', { body: { picture: 'a.png' } }),
    ...Array.from({ length: 30 }, (_, index) => said('字'.repeat(index * 5))),
  ];
  const { parts } = layOutRows(rows, () => true, measure);
  const sheets = cutIntoSheets(parts);
  expect(sheets.length).toBeGreaterThan(3);
  const pieces = sheets.map((sheet) => partsOn(sheet, parts));
  // Each on one sheet, but for the bubbles.
  const wholes = (list: typeof parts) => list.filter(({ kind }) => kind !== 'bubble');
  // A part that is missing, drawn on two sheets or out of order would make the lists differ.
  expect(pieces.flatMap(wholes)).toEqual(wholes(parts));
  for (const [at, { top }] of sheets.entries()) {
    // Where a sheet begins within a bubble, its top is the bubble's new edge, 9 above the first
    // line.
    expect(Math.min(...pieces[at]!.map((part) => part.top))).toBe(top);
    // 530 is the sheet's 552 without the free 10 above and 12 below.
    expect(Math.max(...pieces[at]!.map((part) => part.top + part.height)) - top).toBeLessThanOrEqual(530);
  }
  const bubbles = pieces.flat().filter(({ kind }) => kind === 'bubble');
  // Two lines of 15 × 1.45 = 21.75 and a padding of 9 at both ends. Only bubbles that were this
  // low before cutting may be lower.
  const twoLines = 2 * 21.75 + 18;
  expect(bubbles.filter(({ height }) => height < twoLines)).toEqual(
    parts.filter(({ kind, height }) => kind === 'bubble' && height < twoLines),
  );
});

it('needs no sheet for the margin behind the last row', () => {
  const picture = said('', { body: { picture: 'a.png' } });
  // Each short row is 52 high, so every count moves the picture by 52 and lets the last margin
  // fall differently against a sheet's end.
  for (let count = 1; count < 30; count++) {
    const rows = [...Array.from({ length: count }, () => said('好')), picture];
    const { parts } = layOutRows(rows, () => true, measure);
    for (const sheet of cutIntoSheets(parts)) expect(partsOn(sheet, parts)).not.toEqual([]);
  }
});

/**
 * The byte 255 can't occur in UTF-8, so a picture handled as text on its way would be noticed.
 */
const png = new Blob([new Uint8Array([137, 80, 78, 71, 0, 255])]);

describe('a PDF', () => {
  it('finds each object and each picture where its table and lengths say', async () => {
    const file = new Uint8Array(await writePdf([png, png], '周会').arrayBuffer());
    // One character for each byte, so that places in the text are places in the file.
    const text = Array.from(file, (byte) => String.fromCharCode(byte)).join('');
    const table = Number(/startxref\n(\d+)/.exec(text)![1]);
    expect(text.slice(table)).toMatch(/^xref\n0 9\n0000000000 65535 f \n0000000019 /);
    const offsets = Array.from(text.slice(table).matchAll(/(\d{10}) 00000 n \n/g), ([, at]) => Number(at));
    // Entry 0 is the free one and doesn't match the pattern, so the first offset found belongs to
    // object 1.
    offsets.forEach((at, index) => {
      expect(text.slice(at)).toMatch(new RegExp(`^${index + 1} 0 obj<<`));
    });
    const streams = [...text.matchAll(/\/Length (\d+) >>stream\n/g)];
    expect(streams).toHaveLength(4);
    for (const { 0: start, 1: length, index } of streams)
      expect(text.slice(index + start.length + Number(length))).toMatch(/^\nendstream\nendobj\n/);
  });

  // The emoji lies beyond four hex digits and becomes the single replacement character FFFD.
  it('writes its title in UTF-16', () => expect(utf16Text('AB周😀')).toBe('<FEFF004100425468FFFD>'));
});

it('a Word document holds the pictures unchanged, and no title makes it unreadable', async () => {
  // The title holds a null, a vertical tab and half of a surrogate pair, which XML doesn't allow;
  // the whole emoji must stay.
  const file = await writeDocx([png, png, png], 'A&B <x>\u0000\u000b\ud83d 😀');
  const parts = unzipSync(new Uint8Array(await file.arrayBuffer()));
  expect(Object.keys(parts).slice(0, 3)).toEqual(['[Content_Types].xml', '_rels/.rels', 'word/document.xml']);
  expect(parts['word/media/image3.png']).toEqual(new Uint8Array(await png.arrayBuffer()));
  const written = strFromU8(parts['word/document.xml']!);
  expect(written).toContain('<w:t>A&amp;B &lt;x&gt; 😀</w:t>');
  // Breaks stand only between pictures, so three pictures have two.
  expect(written.match(/w:type="page"/g)).toHaveLength(2);
  // The width follows from the sheet's proportions: 8229600 × 975 / 1380, rounded.
  expect(written).toContain('cx="5814391" cy="8229600"');
  const targets = strFromU8(parts['word/_rels/document.xml.rels']!);
  for (const [, id] of written.matchAll(/r:embed="(\w+)"/g)) expect(targets).toContain(`Id="${id}"`);
});
