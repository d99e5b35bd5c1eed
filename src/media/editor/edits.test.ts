/*
 * Checks the pure geometry behind the editor: fitting a picture into the canvas, turning,
 * cropping, dragging a selection and erasing strokes. No canvas or renderer is needed, since each
 * function takes plain documents, sizes and points and gives new ones. Most cases share one file
 * and one picture size, and the expected values can be worked out by hand from them.
 */
import { describe, expect, test } from 'vitest';
import { localFile } from '@/platform';
import { editDocument } from './ChatImageEditDocument';
import { ChatImageLayout, workingSize } from './ChatImageLayout';
import { cropDocument } from './cropDocument';
import { dragSelection, hitCropHandle, isWorthCropping, selectedPart } from './cropSelection';
import { eraseStrokes } from './eraseStrokes';
import type { Edges, Point } from './geometry';
import { turnDocument } from './turnDocument';

/**
 * An empty blob will do, because nothing here reads the pixels.
 */
const file = localFile(new Blob(), 'photo.jpg');
const size = { width: 3000, height: 2000 };
const edges = (left: number, top: number, right: number, bottom: number): Edges => ({
  left,
  top,
  right,
  bottom,
});
const point = (x: number, y: number): Point => ({ x, y });

/**
 * The crop leaves 0.6 of 3000 by 0.7 of 2000, a working size of 1800 by 1400. The uneven decimals
 * would reveal rounding errors that add up over several turns.
 */
const edited = editDocument(file, {
  cropRectNormalized: edges(0.1, 0.2, 0.7, 0.9),
  doodleStrokes: [{ points: [point(33.3, 10.1), point(0, 0)], color: 0xffffffff, width: 4 }],
  mosaicStrokes: [{ points: [point(12.34, 56.78)], width: 20, turns: 0 }],
  textOverlays: [{ text: '你好', position: point(100, 200), color: 0xff000000, fontSize: 48 }],
  stickerOverlays: [{ emoji: '🐶', position: point(7, 8) }],
});

describe('the layout', () => {
  // The first picture is scaled by 0.1 to 400 by 300 and centred, which leaves 200 above it. The
  // second is doubled to 400 by 200. Without a size, the whole canvas is used.
  test.each([
    ['a large picture', [4000, 3000], [400, 700], [0, 200, 400, 500]],
    ['a small one is enlarged', [200, 100], [400, 400], [0, 100, 400, 300]],
    ['nothing known yet', [0, 0], [400, 400], [0, 0, 400, 400]],
  ])('%s', (_name, [width, height], [viewWidth, viewHeight], rect) => {
    const layout = new ChatImageLayout(
      { width: width!, height: height! },
      { width: viewWidth!, height: viewHeight! },
    );
    // Relies on the rectangle listing its edges as left, top, right, bottom.
    expect(Object.values(layout.displayRect)).toEqual(rect);
  });

  test('leads from picture to canvas and back, and holds points inside the picture', () => {
    const layout = new ChatImageLayout({ width: 4000, height: 3000 }, { width: 400, height: 700 });
    expect(layout.imageToView(point(2000, 1500))).toEqual(point(200, 350));
    // At a scale of 0.1, 500 would lead to 5000 and is held at 4000; 100 lies above the picture's
    // top at 200 and is held at 0.
    expect(layout.viewToImage(point(500, 100))).toEqual(point(4000, 0));
    expect(layout.viewStrokeWidthToImage(4)).toBe(40);
  });

  test('a zoomed picture leaves no gap at a side', () => {
    const layout = new ChatImageLayout(
      { width: 4000, height: 3000 },
      { width: 400, height: 700 },
      { scale: 2, x: 999, y: 999 },
    );
    // Doubled, the picture is 800 by 600. It is wider than the canvas, so the shift stops with its
    // left edge at 0; it is lower than 700, so it stays centred from 50 to 650.
    expect(layout.displayRect).toEqual(edges(0, 50, 800, 650));
  });

  test('the working size follows turns and crop', () => {
    // Five quarters stand the picture upright like one, 2000 by 3000, and the crop halves both
    // sides.
    const document = editDocument(file, {
      rotationQuarter: 5,
      cropRectNormalized: edges(0.25, 0, 0.75, 0.5),
    });
    expect(workingSize(size, document)).toEqual({ width: 1000, height: 1500 });
  });
});

describe('a turn', () => {
  test('takes the crop and everything on the picture along', () => {
    const turned = turnDocument(edited, workingSize(size, edited));
    // The old left edge becomes the top, and the old bottom at 0.9 becomes the left at 0.1.
    expect(turned.cropRectNormalized).toEqual(edges(0.1, 0.1, 0.8, 0.7));
    // The working height is 1400, so the sticker at (7, 8) goes to 1400 - 8 = 1392 across and 7
    // down.
    expect(turned.stickerOverlays[0]!.position).toEqual(point(1392, 7));
  });

  test('done four times gives back the same document', () => {
    let document = edited;
    // The working size is taken anew each time, as every turn swaps width and height.
    for (let turn = 0; turn < 4; turn++) document = turnDocument(document, workingSize(size, document));
    // The quarters count on to 4 and do not return to 0.
    expect(document).toEqual({ ...edited, rotationQuarter: 4 });
  });
});

describe('a crop', () => {
  test('adds to an earlier one', () => {
    const half = cropDocument(editDocument(file), edges(0.5, 0, 1, 1), size);
    // The second part is a fraction of what the first crop left, not of the file.
    const quarter = cropDocument(half, edges(0, 0.5, 1, 1), workingSize(size, half));
    expect(quarter.cropRectNormalized).toEqual(edges(0.5, 0.5, 1, 1));
  });

  test('moves what lies outside to the edge, and a mosaic keeps to its way there', () => {
    const document = editDocument(file, {
      doodleStrokes: [{ points: [point(10, 500), point(1600, 500)], color: 0xffffffff, width: 4 }],
      mosaicStrokes: [{ points: [point(1600, 100), point(1400, 300)], width: 80, turns: 0 }],
    });
    const cropped = cropDocument(document, edges(0.5, 0, 1, 1), size);
    // The cut lies at x = 1500, so 10 would become -1490 and is held at 0, while 1600 becomes 100.
    expect(cropped.doodleStrokes[0]!.points).toEqual([point(0, 500), point(100, 500)]);
    expect(cropped.mosaicStrokes[0]!.points).toEqual([point(100, 100), point(-100, 300)]);
  });

  // A side under 0.05 is too little, which also rules out the negative width of an inverted
  // selection; over 0.98 from the corner counts as the whole.
  test.each([
    ['the whole picture', edges(0, 0, 1, 1), false],
    ['98.5 % from the corner', edges(0, 0, 0.985, 0.985), false],
    ['97 % from the corner', edges(0, 0, 0.97, 0.97), true],
    ['4 % of the width', edges(0.5, 0, 0.54, 1), false],
    ['inside out', edges(0.8, 0, 0.2, 1), false],
  ])('%s', (_name, part, isWorth) => {
    expect(isWorthCropping(part)).toBe(isWorth);
  });

  const display = edges(0, 100, 400, 500);
  // The first point is about 14 from the corner, within its reach of 28. Moving by (30, 40) pushes
  // right and bottom past the display, where they are held while left and top go on. The last
  // point lies in the border of 12 and grabs nothing.
  test.each([
    ['a corner', point(10, 110), 'topLeft', edges(30, 140, 400, 500)],
    ['the middle, which narrows at the edge', point(200, 300), 'move', edges(30, 140, 400, 500)],
    ['an edge', point(5, 300), undefined, display],
  ])('the selection is dragged by %s', (_name, at, handle, result) => {
    expect(hitCropHandle(display, at)).toBe(handle);
    if (handle)
      expect(dragSelection(display, hitCropHandle(display, at)!, point(30, 40), display)).toEqual(result);
  });

  test('the selection as a part of the picture', () => {
    // The right edge at 500 lies outside the display and is held at 1.
    expect(selectedPart(edges(100, 100, 500, 300), display)).toEqual(edges(0.25, 0, 1, 0.5));
  });
});

describe('the eraser', () => {
  const stroke = (...points: Point[]) => ({ points, color: 0xffffffff, width: 4 });
  const line = stroke(point(0, 0), point(50, 0), point(100, 0));

  // The eraser reaches 10, so a cut at 50 ends the pieces at 40 and 60, and a stroke 11 away stays
  // whole.
  test.each([
    [
      'cuts the middle out',
      line,
      point(50, 0),
      [
        [point(0, 0), point(40, 0)],
        [point(60, 0), point(100, 0)],
      ],
    ],
    [
      'cuts between two points',
      stroke(point(0, 0), point(100, 0)),
      point(50, 0),
      [
        [point(0, 0), point(40, 0)],
        [point(60, 0), point(100, 0)],
      ],
    ],
    ['shortens an end', line, point(100, 0), [[point(0, 0), point(50, 0), point(90, 0)]]],
    ['takes a dot away', stroke(point(50, 0), point(50, 0)), point(45, 0), []],
    ['leaves what it does not touch', line, point(50, 11), [line.points]],
  ])('%s', (_name, drawn, at, left) => {
    expect(eraseStrokes([drawn], at, 10).map(({ points }) => points)).toEqual(left);
  });
});
