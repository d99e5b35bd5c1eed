/*
 * Follows fingers on the canvas and writes what they do into the ImageEditorStore. A touch starts
 * with down, which opens a drag for the tool in hand; move carries that drag on, and up closes it
 * and may treat the touch as a tap. Points arrive in canvas pixels and are converted through the
 * store's layout before they enter the document. A drag takes its undo step before its first
 * change, so undo takes back the whole drag at once. Two fingers form a pinch instead, which
 * changes the zoom and leaves the document as it was.
 */
import { clamp } from '@/base';
import { type ChatImageEditDocument, stickerSize } from './ChatImageEditDocument';
import type { ChatImageLayout, Zoom } from './ChatImageLayout';
import { type CropHandle, dragSelection, hitCropHandle } from './cropSelection';
import { eraseStrokes } from './eraseStrokes';
import { distance, type Edges, type Point, type Size, stepsBetween } from './geometry';
import type { ImageEditorState, ImageEditorStore } from './ImageEditorStore';

/** In canvas pixels. */
const penWidth = 4;
/**
 * Converted to image pixels at each use, so on an enlarged picture the eraser covers a smaller
 * part of it.
 */
const eraserRadius = 18;
const mosaicWidth = 28;
/**
 * A finger has moved once it was more than this far from where it came down. Until then a second
 * finger can still turn the touch into a pinch.
 */
const moveSlop = 18;
/**
 * A finger lifted this far away or farther is no tap: 55 still counts, 56 doesn't.
 */
const tapReach = 56;

/**
 * In the store's zoom scale, whose lower limit in a pinch is 1.
 */
const maxZoom = 8;

/**
 * What a drag has to remember between moves. A stroke is held as the very object in the document,
 * since its identity tells whether it is still the one being drawn. For overlays, start is where
 * the finger came down and from is the middle of the overlay, both in canvas pixels.
 */
type Drag =
  | { kind: 'doodle' | 'mosaic'; stroke: object }
  | { kind: 'eraser'; last: Point }
  | { kind: 'sticker' | 'text'; index: number; start: Point; from: Point }
  | { kind: 'crop'; handle: CropHandle | undefined; start: Point; selection: Edges };

interface Tracked {
  id: number;
  down: Point;
  hasMoved: boolean;
  drag?: Drag;
  /** What to go back to when this becomes a pinch. */
  before: ImageEditorState;
}

/**
 * Apart from fingers, all of this is fixed when the pinch begins. Each move is worked out from
 * that beginning, so rounding errors don't add up.
 */
interface Pinch {
  fingers: Map<number, Point>;
  spread: number;
  middle: Point;
  zoom: Zoom;
}

/**
 * Turns touches on the canvas into edits, as the tool in hand wants. One finger is followed: a later one takes over.
 * Only while the first has not moved yet, two of them zoom the picture.
 */
export class EditorTouch {
  /**
   * At most one of these two is set: a pinch clears the tracked finger, and no finger is tracked
   * while a pinch lasts.
   */
  private tracked?: Tracked;
  private pinch?: Pinch;

  constructor(
    private readonly editor: ImageEditorStore,
    /** The size of a text as the canvas shows it. */
    private readonly measureText: (text: string, fontSize: number) => Size,
  ) {}

  down(id: number, point: Point): void {
    const { state, layout } = this.editor;
    // During a pinch a third finger is ignored.
    if (state.exporting || !layout || this.pinch) return;
    const first = this.tracked;
    if (first && !first.hasMoved && state.tool !== 'crop') {
      // The first finger may already have drawn a dot or taken an undo step. Going back to the
      // state from before it removes both.
      this.editor.restore(first.before);
      this.tracked = undefined;
      this.pinch = {
        fingers: new Map([
          [first.id, first.down],
          [id, point],
        ]),
        spread: Math.max(1, distance(first.down, point)),
        middle: middleOf(first.down, point),
        zoom: layout.zoom,
      };
      return;
    }
    // The state is taken before startDrag changes anything. A finger that was followed until now
    // is dropped here, and what it drew stays.
    this.tracked = { id, down: point, hasMoved: false, before: state };
    this.tracked.drag = this.startDrag(point, layout);
  }

  /** `points` are all places where the finger was since the last call. */
  move(id: number, points: readonly Point[]): void {
    const last = points.at(-1);
    if (!last) return;
    if (this.pinch?.fingers.has(id)) {
      // Setting a key that exists keeps its place in the map, so the two fingers stay in the same
      // order for zoom.
      this.pinch.fingers.set(id, last);
      this.zoom(this.pinch);
      return;
    }
    const { tracked } = this;
    const { layout, state } = this.editor;
    if (tracked?.id !== id || !layout || state.exporting) return;
    // Once true it stays true, even when the finger comes back to where it began.
    tracked.hasMoved ||= points.some((point) => distance(point, tracked.down) > moveSlop);
    // The drag goes on from the first move, also below the slop, so strokes have no gap at their
    // start.
    if (tracked.drag) this.continueDrag(tracked.drag, points, last, layout);
  }

  up(id: number, point: Point): void {
    // Lifting either finger ends the pinch. The other is then neither tracked nor part of a pinch,
    // so its moves and its release do nothing.
    if (this.endPinch(id) || this.tracked?.id !== id) return;
    const { down, hasMoved, drag } = this.tracked;
    this.endTouch();
    const { tool, exporting } = this.editor.state;
    if (exporting || distance(down, point) >= tapReach) return;
    // A touch that took hold of no overlay taps where the finger was lifted, even after moving up
    // to the tap's reach. One that did hold an overlay taps where it came down, and not at all
    // once it has moved, because then it was a drag.
    if (tool === 'sticker' && drag?.kind !== 'sticker') this.tap(point);
    else if (tool === 'text' && drag?.kind !== 'text') this.tap(point);
    else if (!hasMoved) this.tap(down);
  }

  cancel(id: number): void {
    // A cancelled touch keeps what it has drawn but never becomes a tap.
    if (!this.endPinch(id) && this.tracked?.id === id) this.endTouch();
  }

  private endTouch(): void {
    const drag = this.tracked?.drag;
    this.tracked = undefined;
    const { doodleStrokes } = this.editor.state.document;
    const stroke = doodleStrokes.at(-1);
    // A dot is a line that ends where it began.
    if (drag?.kind === 'doodle' && stroke === drag.stroke && stroke?.points.length === 1) {
      // The single point is doubled, so a tap at (400, 200) is stored as a line from there to
      // there. A new stroke object replaces the old one; the undo step from the start of the drag
      // covers this too.
      const points = [...stroke.points, ...stroke.points];
      this.editor.change({ doodleStrokes: [...doodleStrokes.slice(0, -1), { ...stroke, points }] });
    }
  }

  private endPinch(id: number): boolean {
    if (!this.pinch?.fingers.has(id)) return false;
    this.pinch = undefined;
    return true;
  }

  private zoom({ fingers, spread, middle, zoom }: Pinch): void {
    const [a, b] = [...fingers.values()];
    const { width, height } = this.editor.state.viewSize;
    // Fingers 100 apart at the start and 200 apart now double the zoom of the start, within 1 and
    // maxZoom.
    const scale = clamp((zoom.scale * distance(a!, b!)) / spread, 1, maxZoom);
    const now = middleOf(a!, b!);
    // What lay between the fingers stays there.
    const grown = scale / zoom.scale;
    // The offset is measured from the middle of the canvas. On a canvas 400 wide, with a zoom of 1
    // and no offset, fingers that stay centred on 250 while the scale doubles give 50 - 50 * 2 =
    // -50. The point that was 50 right of the middle is now at 100 - 50, the same place.
    this.editor.setZoom({
      scale,
      x: now.x - width / 2 - (middle.x - width / 2 - zoom.x) * grown,
      y: now.y - height / 2 - (middle.y - height / 2 - zoom.y) * grown,
    });
  }

  private startDrag(point: Point, layout: ChatImageLayout): Drag | undefined {
    const { editor } = this;
    const { state } = editor;
    const { document, tool } = state;
    if (tool === 'crop') {
      editor.selectWhole();
      // Read from the editor again, since the state above was taken before selectWhole ran.
      const selection = editor.state.cropRect;
      // Without a handle under the finger the drag is still recorded, but moving it changes
      // nothing.
      return selection && { kind: 'crop', handle: hitCropHandle(selection, point), start: point, selection };
    }
    if (!isOnImage(point, layout)) return undefined;
    const imagePoint = layout.viewToImage(point);

    if (tool === 'sticker') {
      const index = hitStickerIndex(document, point, layout);
      if (index === undefined) return undefined;
      // Comes after the hit test, so a touch that finds no sticker leaves no undo step.
      editor.pushUndo();
      editor.select({ selectedSticker: index });
      // The overlay later moves by as much as the finger does. Its middle doesn't jump under a
      // finger that took it near its rim.
      const from = layout.imageToView(document.stickerOverlays[index]!.position);
      return { kind: 'sticker', index, start: point, from };
    }
    if (tool === 'text') {
      const index = this.hitTextIndex(document, point, layout);
      if (index === undefined) return undefined;
      editor.pushUndo();
      editor.select({ selectedText: index });
      const from = layout.imageToView(document.textOverlays[index]!.position);
      return { kind: 'text', index, start: point, from };
    }

    editor.pushUndo();
    if (tool === 'mosaic') {
      const width = layout.viewStrokeWidthToImage(mosaicWidth);
      const stroke = { points: [imagePoint], width, turns: 0 };
      editor.change({ mosaicStrokes: [...document.mosaicStrokes, stroke] });
      // The drag has to hold the same object that was just put into the document, or grown would
      // refuse to lengthen it.
      return { kind: 'mosaic', stroke };
    }
    if (state.eraser) {
      // Erases at once, so a touch without any move also has an effect.
      this.erase([imagePoint], layout);
      return { kind: 'eraser', last: imagePoint };
    }
    // The line keeps its width on screen: at half size, 4 canvas pixels become 8 image pixels.
    const width = layout.viewStrokeWidthToImage(penWidth);
    const stroke = { points: [imagePoint], color: state.color, width };
    editor.change({ doodleStrokes: [...document.doodleStrokes, stroke] });
    return { kind: 'doodle', stroke };
  }

  private continueDrag(drag: Drag, points: readonly Point[], last: Point, layout: ChatImageLayout): void {
    const { editor } = this;
    const { document } = editor.state;
    switch (drag.kind) {
      case 'doodle': {
        const doodleStrokes = grown(document.doodleStrokes, drag, points, layout);
        if (doodleStrokes) editor.change({ doodleStrokes });
        break;
      }
      case 'mosaic': {
        const mosaicStrokes = grown(document.mosaicStrokes, drag, points, layout);
        if (mosaicStrokes) editor.change({ mosaicStrokes });
        break;
      }
      case 'eraser':
        for (const point of points) {
          const next = layout.viewToImage(point);
          // Half the radius, so that the circles along the way overlap and a quick move leaves no
          // gaps.
          const step = layout.viewStrokeWidthToImage(eraserRadius) / 2;
          this.erase(stepsBetween(drag.last, next, step), layout);
          drag.last = next;
        }
        break;
      case 'crop':
        if (drag.handle && editor.state.cropRect) {
          const by = { x: last.x - drag.start.x, y: last.y - drag.start.y };
          // Worked out from the selection at the start and the whole way since then, not from the
          // last move.
          editor.setCropRect(dragSelection(drag.selection, drag.handle, by, layout.displayRect));
        }
        break;
      default: {
        // With the overlay's middle at 200 and a finger going from 210 to 310, the middle goes to
        // 300; only then is it converted to image pixels.
        const position = layout.viewToImage({
          x: drag.from.x + last.x - drag.start.x,
          y: drag.from.y + last.y - drag.start.y,
        });
        const move = <T>(overlays: readonly T[]) =>
          overlays.map((overlay, index) => (index === drag.index ? { ...overlay, position } : overlay));
        editor.change(
          drag.kind === 'text'
            ? { textOverlays: move(document.textOverlays) }
            : { stickerOverlays: move(document.stickerOverlays) },
        );
      }
    }
  }

  private erase(places: readonly Point[], layout: ChatImageLayout): void {
    const radius = layout.viewStrokeWidthToImage(eraserRadius);
    const before = this.editor.state.document.doodleStrokes;
    const doodleStrokes = places.reduce((strokes, place) => eraseStrokes(strokes, place, radius), before);
    // Compared by identity: this relies on eraseStrokes handing back the same array when it hits
    // nothing. The store is then left alone.
    if (doodleStrokes !== before) this.editor.change({ doodleStrokes });
  }

  /**
   * Acts for the text and sticker tools; with the others a tap has nothing more to do.
   */
  private tap(point: Point): void {
    const { editor } = this;
    const { tool, document, pendingEmoji } = editor.state;
    const { layout } = editor;
    if (!layout || !isOnImage(point, layout)) return;
    if (tool === 'text') {
      const selectedText = this.hitTextIndex(document, point, layout);
      // Beside all texts a new one is asked for. On one, its size also becomes the current text
      // size.
      if (selectedText === undefined) void editor.addText(layout.viewToImage(point));
      else editor.select({ selectedText, textFontSize: document.textOverlays[selectedText]!.fontSize });
    } else if (tool === 'sticker' && pendingEmoji) {
      const sticker = { emoji: pendingEmoji, position: layout.viewToImage(point) };
      editor.pushUndo();
      editor.change({ stickerOverlays: [...document.stickerOverlays, sticker] });
      // The document was read before the sticker was added, so its old length is the index of the
      // new one.
      editor.select({ selectedSticker: document.stickerOverlays.length });
    } else if (tool === 'sticker') {
      const selectedSticker = hitStickerIndex(document, point, layout);
      if (selectedSticker === undefined) void editor.prepareSticker();
      else editor.select({ selectedSticker });
    }
  }

  private hitTextIndex(
    { textOverlays }: ChatImageEditDocument,
    point: Point,
    layout: ChatImageLayout,
  ): number | undefined {
    return nearest(textOverlays, point, layout, ({ text, fontSize }, { x, y }) => {
      const { width, height } = this.measureText(text, fontSize * layout.labelScale);
      // The 16 pixels widen the area by 8 on each side. A text of 40 by 20 answers within 28 to
      // the side and 18 up and down from its middle.
      const reachX = (width + 16) / 2;
      const reachY = (height + 16) / 2;
      return point.x >= x - reachX && point.x < x + reachX && point.y >= y - reachY && point.y < y + reachY;
    });
  }
}

function hitStickerIndex(
  { stickerOverlays }: ChatImageEditDocument,
  point: Point,
  layout: ChatImageLayout,
): number | undefined {
  // A circle a little wider than the sticker: a side of 100 on the canvas gives a reach of 67.
  const reach = stickerSize * layout.labelScale * 0.55 + 12;
  return nearest(stickerOverlays, point, layout, (_, middle) => distance(point, middle) <= reach);
}

/** The index of the overlay whose middle is nearest, among those that are hit. */
function nearest<Overlay extends { readonly position: Point }>(
  overlays: readonly Overlay[],
  point: Point,
  layout: ChatImageLayout,
  isHit: (overlay: Overlay, middle: Point) => boolean,
): number | undefined {
  let found: number | undefined;
  let least = Number.POSITIVE_INFINITY;
  overlays.forEach((overlay, index) => {
    const middle = layout.imageToView(overlay.position);
    const away = distance(point, middle);
    // The distance is checked first, so texts farther away than the best one needn't be measured.
    // At equal distance the earlier overlay stays.
    if (away >= least || !isHit(overlay, middle)) return;
    found = index;
    least = away;
  });
  return found;
}

/** The strokes with the last one longer; none when that isn't the one being drawn, as after an undo meanwhile. */
function grown<Stroke extends { readonly points: readonly Point[] }>(
  strokes: readonly Stroke[],
  drag: { stroke: object },
  points: readonly Point[],
  layout: ChatImageLayout,
): readonly Stroke[] | undefined {
  const last = strokes.at(-1);
  // Compared by identity. After an undo the last stroke is another object, and lengthening it
  // would spoil a finished one.
  if (!last || last !== drag.stroke) return undefined;
  const stroke = { ...last, points: [...last.points, ...points.map((point) => layout.viewToImage(point))] };
  // The drag moves on to the new object; otherwise the next move would no longer recognise its own
  // stroke.
  drag.stroke = stroke;
  return [...strokes.slice(0, -1), stroke];
}

/**
 * The right and bottom edges are outside. For a picture from (0, 100) to (400, 400), x = 0 hits it
 * and x = 400 misses.
 */
function isOnImage({ x, y }: Point, { displayRect }: ChatImageLayout): boolean {
  const { left, top, right, bottom } = displayRect;
  return x >= left && x < right && y >= top && y < bottom;
}

function middleOf(a: Point, b: Point): Point {
  return { x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 };
}
