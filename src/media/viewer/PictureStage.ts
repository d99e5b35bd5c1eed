/*
 * Turns finger positions into the place of a row of pictures and the zoom of the current one. A
 * gesture begins with down, which records a grip; move works out each new place from that grip,
 * and up or cancel hands the rest to a glide. Boxes and zooms are kept by picture index, while the
 * grip, the row and the one pending frame belong to the whole stage. Panning, pinching and double
 * tapping leave a picture alone until setBox has given its box, and the distances rest on the
 * screen given to resize.
 */
import { type Clock, clamp } from '@/base';
import type { PixelSize } from '@/platform';
import { type Box, isZoomedIn, type Point, scaledAround, withinScreen, type Zoom } from './zoom';

/** Where the stage draws, and whom it tells what the fingers meant. */
interface StageView {
  /** How far the row of pictures is moved to the side, in pixels. */
  placeRow(x: number): void;
  placePicture(index: number, zoom: Zoom): void;
  turned(index: number): void;
  /**
   * Told again in each frame that moves the picture, even when the answer is the same, so it has
   * to bear repeats.
   */
  zoomed(isZoomedIn: boolean): void;
  tapped(): void;
  pressed(): void;
}

interface Frames {
  request(run: (atMs: number) => void): number;
  cancel(id: number): void;
}

/**
 * What a running gesture is measured against. Only kind changes after begin, so each move computes
 * its place afresh from the start and rounding errors can't add up.
 */
interface Grip {
  /**
   * 'undecided' lasts until the finger has gone more than slopPx. 'done' ignores further moves
   * until another grip begins.
   */
  kind: 'undecided' | 'turn' | 'pan' | 'pinch' | 'done';
  /** Where the fingers lay when it began, their middle and how far apart. */
  from: Point;
  /**
   * 1 for a lone finger and at least 1 for two, because move divides by it.
   */
  apart: number;
  zoom: Zoom;
  row: number;
}

export const gapPx = 20;
const slopPx = 8;
const pressSlopPx = 12;
const pressMs = 480;
const doubleTapMs = 280;
const doubleTapPx = 40;
const flingPxPerMs = 0.4;
/** How long a flung picture would go on at the speed of the finger. */
const glideMs = 260;

/**
 * Pictures side by side under the fingers: swiping, pinching, moving and tapping. It draws without React, so that
 * each frame costs one changed transform.
 */
export class PictureStage {
  private screen: PixelSize = { width: 1, height: 1 };
  private readonly boxes = new Map<number, Box>();
  /**
   * Holds just the pictures that were moved or scaled; zoomOf gives the others their opening
   * place.
   */
  private readonly zooms = new Map<number, Zoom>();
  private readonly fingers = new Map<number, Point>();
  private grip?: Grip;
  private row = 0;
  /**
   * In pixels per millisecond, over the last measured stretch.
   */
  private speed: Point = { x: 0, y: 0 };
  private lastMove: Point & { atMs: number } = { x: 0, y: 0, atMs: 0 };
  /**
   * Set only while a glide waits for its next frame, which is how down knows that something was
   * moving.
   */
  private frame?: number;
  private pressAt?: Point;
  private stopPress = (): void => {};
  private lastTap?: Point;
  private stopTap = (): void => {};

  constructor(
    private index: number,
    private readonly count: number,
    private readonly view: StageView,
    private readonly clock: Clock,
    private readonly frames: Frames,
  ) {}

  resize(screen: PixelSize): void {
    this.screen = screen;
    // A row glide under way aims at a place counted with the old width, so it ends before the row
    // is laid anew.
    this.stopMoving();
    this.row = this.placeOf(this.index);
    this.view.placeRow(this.row);
  }

  /** A picture has come on the stage, or has another size than thought. */
  setBox(index: number, box: Box): void {
    const known = this.boxes.get(index);
    // Less than a pixel of difference is taken as the same box, so a zoom made by the user
    // survives a box that is merely set again.
    const isSame = known && Math.abs(known.width - box.width) < 1 && Math.abs(known.height - box.height) < 1;
    this.boxes.set(index, box);
    if (!isSame) this.zooms.delete(index);
    this.view.placePicture(index, this.zoomOf(index));
    if (index === this.index) this.tellZoom();
  }

  /** Back to how the picture opened. */
  reset(index: number): void {
    this.zooms.delete(index);
    this.view.placePicture(index, this.zoomOf(index));
    if (index === this.index) this.tellZoom();
  }

  /** Shows another picture at once. */
  jump(index: number): void {
    this.stopMoving();
    // Comes before the index changes, as reset reports the zoom only for the current picture.
    this.reset(this.index);
    this.index = index;
    this.resize(this.screen);
    this.view.turned(index);
  }

  down(id: number, at: Point): void {
    // A third finger is ignored: hand knows just two.
    if (this.fingers.size > 1) return;
    // Read before stopMoving, which clears the frame.
    const wasMoving = this.frame !== undefined;
    this.stopMoving();
    this.fingers.set(id, at);
    if (this.fingers.size > 1) {
      // A half-turned row snaps back into place, since a pinch moves the picture and not the row.
      this.placeRow(this.placeOf(this.index));
      this.begin('pinch');
    } else if (this.row !== this.placeOf(this.index)) this.begin('turn');
    // A finger that catches a gliding picture doesn't tap it.
    else this.begin(wasMoving ? 'pan' : 'undecided');
    this.speed = { x: 0, y: 0 };
    this.lastMove = { ...at, atMs: this.clock.now() };
    this.cancelPress();
    if (isZoomedIn(this.zoom)) return;
    this.pressAt = at;
    // Marking the grip as done keeps the lifting of the same finger from counting as a tap.
    this.stopPress = this.clock.after(pressMs, () => {
      this.pressAt = undefined;
      if (this.grip) this.grip.kind = 'done';
      this.view.pressed();
    });
  }

  move(id: number, at: Point): void {
    const { grip } = this;
    if (!grip || !this.fingers.has(id)) return;
    this.fingers.set(id, at);
    if (this.pressAt && distance(this.pressAt, at) > pressSlopPx) this.cancelPress();
    this.measureSpeed(at);
    const { middle, apart } = this.hand();
    const by = { x: middle.x - grip.from.x, y: middle.y - grip.from.y };
    if (grip.kind === 'undecided' && Math.hypot(by.x, by.y) > slopPx) grip.kind = this.meaningOf(by);
    const box = this.boxes.get(this.index);
    if (grip.kind === 'turn') {
      // Pulling the first picture right or the last one left moves the row a third as far: 90
      // pixels of finger give 30.
      const isAtEnd = by.x > 0 ? this.index === 0 : this.index === this.count - 1;
      this.placeRow(grip.row + (isAtEnd ? by.x / 3 : by.x));
    } else if (grip.kind === 'pan' && box) {
      const { scale, x, y } = grip.zoom;
      this.place(withinScreen({ scale, x: x + by.x, y: y + by.y }, box, this.screen));
    } else if (grip.kind === 'pinch' && box) {
      // With fingers 100 apart at scale 2, spreading them to 150 gives 3, within the box's limits.
      // Edges may show gaps meanwhile; letPictureGo closes them after the release.
      const scale = clamp((grip.zoom.scale * apart) / grip.apart, box.least, box.most);
      this.place(scaledAround(grip.zoom, scale, this.fromMiddle(grip.from), this.fromMiddle(middle)));
    }
  }

  up(id: number): void {
    const at = this.fingers.get(id);
    if (!at) return;
    this.cancelPress();
    this.fingers.delete(id);
    const kind = this.grip?.kind;
    if (this.fingers.size > 0) {
      // The finger that stays moves the picture on.
      if (kind === 'pinch') this.begin('pan');
      return;
    }
    this.grip = undefined;
    if (kind === 'undecided') this.tap(at);
    else if (kind === 'turn') this.letRowGo();
    else this.letPictureGo(kind === 'pan');
  }

  /**
   * The gesture was taken away, so it neither taps nor turns: the row goes back to the current
   * picture, however far it was dragged.
   */
  cancel(id: number): void {
    if (!this.fingers.delete(id)) return;
    this.cancelPress();
    if (this.fingers.size > 0) return;
    this.grip = undefined;
    if (this.row === this.placeOf(this.index)) this.letPictureGo(false);
    else this.glideRow(this.placeOf(this.index));
  }

  cancelPress(): void {
    this.stopPress();
    this.pressAt = undefined;
  }

  /**
   * Without this, a waiting frame or timer would still call the view.
   */
  close(): void {
    this.stopMoving();
    this.cancelPress();
    this.stopTap();
  }

  private get zoom(): Zoom {
    return this.zoomOf(this.index);
  }

  private zoomOf(index: number): Zoom {
    return this.zooms.get(index) ?? this.boxes.get(index)?.start ?? { scale: 1, x: 0, y: 0 };
  }

  /**
   * On a screen 400 wide, picture 2 has its place at -840, two widths and two gaps to the left.
   */
  private placeOf(index: number): number {
    return -index * (this.screen.width + gapPx);
  }

  private begin(kind: Grip['kind']): void {
    const { middle, apart } = this.hand();
    this.grip = { kind, from: middle, apart, zoom: this.zoom, row: this.row };
  }

  private hand(): { middle: Point; apart: number } {
    const [first, second] = [...this.fingers.values()];
    if (!first) return { middle: { x: 0, y: 0 }, apart: 1 };
    if (!second) return { middle: first, apart: 1 };
    const middle = { x: (first.x + second.x) / 2, y: (first.y + second.y) / 2 };
    return { middle, apart: Math.max(1, distance(first, second)) };
  }

  /**
   * An upright drag moves only a picture that is taller than the screen; otherwise it means
   * nothing.
   */
  private meaningOf(by: Point): Grip['kind'] {
    if (isZoomedIn(this.zoom)) return 'pan';
    if (Math.abs(by.x) > Math.abs(by.y)) return 'turn';
    return (this.boxes.get(this.index)?.height ?? 0) > this.screen.height + 1 ? 'pan' : 'done';
  }

  /**
   * A single tap is told only after doubleTapMs, as a second one may follow. A second tap too far
   * away replaces the first, which is then never told.
   */
  private tap(at: Point): void {
    this.stopTap();
    const { lastTap } = this;
    if (lastTap && distance(lastTap, at) < doubleTapPx) {
      this.lastTap = undefined;
      return this.stepZoom(at);
    }
    this.lastTap = at;
    this.stopTap = this.clock.after(doubleTapMs, () => {
      this.lastTap = undefined;
      this.view.tapped();
    });
  }

  /** In around the finger, or back out. */
  private stepZoom(at: Point): void {
    const box = this.boxes.get(this.index);
    if (!box) return;
    const { zoom } = this;
    if (isZoomedIn(zoom)) {
      const { start } = box;
      // A long picture stays where it was being read: y 500 at scale 2.5 becomes 200 at scale 1.
      // For others start.y is 0, which centres them.
      return this.glide({ ...start, y: clamp(zoom.y / zoom.scale, -start.y, start.y) });
    }
    // The scale at which the picture fills the screen: a box of 400 by 300 on 400 by 800 needs
    // 2.67, which beats the usual 2.5.
    const covering = Math.max(this.screen.width / box.width, this.screen.height / box.height);
    const scale = Math.min(box.most, Math.max(2.5, covering));
    this.glide(withinScreen(scaledAround(zoom, scale, this.fromMiddle(at)), box, this.screen));
  }

  private letRowGo(): void {
    const moved = this.row - this.placeOf(this.index);
    const isFlung = Math.abs(this.speed.x) > flingPxPerMs && this.isFresh();
    const isFar = Math.abs(moved) > this.screen.width * 0.4;
    // A fling outweighs the distance. Without one, the row must have moved over 0.4 of the width,
    // 160 of 400 pixels, to turn.
    const way = isFlung ? -Math.sign(this.speed.x) : isFar ? -Math.sign(moved) : 0;
    // A fling back to where the drag came from only ends it.
    const next = way === -Math.sign(moved) ? clamp(this.index + way, 0, this.count - 1) : this.index;
    if (next !== this.index) {
      this.index = next;
      this.view.turned(next);
      this.tellZoom();
    }
    this.glideRow(this.placeOf(next));
  }

  private letPictureGo(isMoving: boolean): void {
    const box = this.boxes.get(this.index);
    if (!box) return;
    const { zoom } = this;
    // Shrunk below its opening size, the picture returns to its start.
    if (zoom.scale < 1) return this.glide(box.start);
    const glides = isMoving && this.isFresh();
    const to = glides
      ? { ...zoom, x: zoom.x + this.speed.x * glideMs, y: zoom.y + this.speed.y * glideMs }
      : zoom;
    this.glide(withinScreen(to, box, this.screen), glides ? 600 : 220);
  }

  private isFresh(): boolean {
    return this.clock.now() - this.lastMove.atMs < 80;
  }

  private measureSpeed(at: Point): void {
    const { lastMove } = this;
    const atMs = this.clock.now();
    const elapsed = atMs - lastMove.atMs;
    // Moves in quick succession are skipped without touching lastMove, so the next one is measured
    // over a longer, steadier stretch.
    if (elapsed < 8) return;
    this.speed = { x: (at.x - lastMove.x) / elapsed, y: (at.y - lastMove.y) / elapsed };
    this.lastMove = { ...at, atMs };
  }

  private fromMiddle({ x, y }: Point): Point {
    return { x: x - this.screen.width / 2, y: y - this.screen.height / 2 };
  }

  private place(zoom: Zoom): void {
    this.zooms.set(this.index, zoom);
    this.view.placePicture(this.index, zoom);
    this.tellZoom();
  }

  private placeRow(x: number): void {
    this.row = x;
    this.view.placeRow(x);
  }

  private tellZoom(): void {
    this.view.zoomed(isZoomedIn(this.zoom));
  }

  private glide(to: Zoom, ms = 240): void {
    const from = this.zoom;
    if (from.scale === to.scale && from.x === to.x && from.y === to.y) return;
    this.animate(ms, (share) =>
      this.place({
        scale: from.scale + (to.scale - from.scale) * share,
        x: from.x + (to.x - from.x) * share,
        y: from.y + (to.y - from.y) * share,
      }),
    );
  }

  private glideRow(to: number): void {
    const from = this.row;
    if (from !== to) this.animate(280, (share) => this.placeRow(from + (to - from) * share));
  }

  private animate(ms: number, draw: (share: number) => void): void {
    this.stopMoving();
    let startMs: number | undefined;
    const step = (atMs: number) => {
      startMs ??= atMs;
      const left = 1 - Math.min(1, (atMs - startMs) / ms);
      // Asked for before drawing, so that a stopMoving called from within draw can still cancel
      // the next frame.
      this.frame = left > 0 ? this.frames.request(step) : undefined;
      // Fast at first and slow at the end: at half the time, 1 - 0.5 ** 3 = 0.875 of the way is
      // done.
      draw(1 - left ** 3);
    };
    this.frame = this.frames.request(step);
  }

  private stopMoving(): void {
    if (this.frame !== undefined) this.frames.cancel(this.frame);
    this.frame = undefined;
  }
}

function distance(a: Point, b: Point): number {
  return Math.hypot(a.x - b.x, a.y - b.y);
}
