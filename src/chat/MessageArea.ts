import { clamp } from '@/base';
import { lastRowWhere } from '@/ui';
import { type ListMeasure, snaps } from './ScrollController';

/** Where a message that is looked for comes to stand: this share of the free room lies below it. */
const shareBelow = 0.35;
/** A row that shows no more than this much is not on the screen. */
const slopPx = 2;
/** A notch of the wheel is gone through in a few frames, the small steps of a touchpad at once. */
const wheelStepPx = 12;

/**
 * The scrolling element around the messages. Its column is reversed, so `scrollTop` is 0 at the newest message and
 * falls towards the oldest: what grows above, or changes the height of the area, moves nothing.
 */
export class MessageArea {
  private frame = 0;
  /** What is left to go of the wheel's way. */
  private wheelPx = 0;

  constructor(
    readonly element: HTMLElement,
    /** Holds one element per message, the oldest first. */
    readonly rows: HTMLElement,
  ) {}

  get gap(): number {
    return -this.element.scrollTop;
  }

  measure(): ListMeasure {
    const { clientHeight: viewport, scrollHeight } = this.element;
    return { gap: this.gap, extent: scrollHeight - viewport, viewport };
  }

  toNewest(isAnimated: boolean): void {
    if (isAnimated) return this.glide(() => 0, 200);
    this.stop();
    this.element.scrollTop = 0;
  }

  /** A new message comes in rather than being there. */
  greetNewest(): void {
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
    const from = { opacity: 0, transform: 'translateY(16px)' };
    this.rows.lastElementChild?.animate([from, {}], {
      duration: 180,
      easing: 'cubic-bezier(0.2, 0.8, 0.3, 1)',
    });
  }

  rowOf(msgId: string): HTMLElement | null {
    return this.rows.querySelector<HTMLElement>(`[data-message="${CSS.escape(msgId)}"]`);
  }

  showRow(row: HTMLElement, ms: number): void {
    const target = () => {
      const area = this.element.getBoundingClientRect();
      const { height, bottom } = row.getBoundingClientRect();
      const wanted = shareBelow * Math.max(0, area.height - height);
      const gap = clamp(this.gap + (area.bottom - bottom) - wanted, 0, this.measure().extent);
      return gap < snaps ? 0 : gap;
    };
    // Rows that were never on the screen have a guessed height until they come near it.
    const farthest = this.element.clientHeight;
    const away = target() - this.gap;
    if (Math.abs(away) > farthest || ms === 0)
      this.element.scrollTop = -(target() - (ms && Math.sign(away) * farthest));
    this.glide(target, ms);
  }

  /**
   * Goes the wheel's way from wherever the list lies. The browser would glide to a place that it fixes at the start, and
   * miss it by all the rows that come in meanwhile.
   */
  turn(wheel: WheelEvent): void {
    const left = this.wheelPx;
    this.stop();
    // The browser scrolls by itself where it doesn't let a page prevent that.
    if (!wheel.cancelable) return;
    if (wheel.ctrlKey || Math.abs(wheel.deltaX) > Math.abs(wheel.deltaY)) return;
    wheel.preventDefault();
    this.wheelPx = left + wheel.deltaY;
    const step = () => {
      const farthest = Math.max(wheelStepPx, Math.abs(this.wheelPx) / 4);
      const from = this.element.scrollTop;
      this.element.scrollTop = from + clamp(this.wheelPx, -farthest, farthest);
      // Browsers scroll by whole pixels of the screen. What is left over waits for the next turn, but not at an end.
      const px = this.element.scrollTop - from;
      this.wheelPx = px === 0 ? this.wheelPx % 1 : this.wheelPx - px;
      if (Math.abs(this.wheelPx) >= 1) this.frame = requestAnimationFrame(step);
    };
    step();
  }

  stop(): void {
    cancelAnimationFrame(this.frame);
    this.wheelPx = 0;
  }

  /** The rows on the screen, by their places among the rows of the page. Something may cover the list's top. */
  visibleRows(coveredPx: number): { first: number; last: number } | undefined {
    const { children } = this.rows;
    const { top, bottom } = this.element.getBoundingClientRect();
    if (children.length === 0) return undefined;
    const first = lastRowWhere(children, (row) => row.bottom <= top + coveredPx + slopPx) + 1;
    return {
      first,
      last: Math.max(
        first,
        lastRowWhere(children, (row) => row.top < bottom - slopPx),
      ),
    };
  }

  /** Aims anew in every frame, since heights may still change on the way. */
  private glide(target: () => number, ms: number): void {
    this.stop();
    const from = this.gap;
    const startedAt = performance.now();
    const step = (now: number) => {
      const left = ms > 0 ? Math.max(0, 1 - (now - startedAt) / ms) : 0;
      const to = target();
      this.element.scrollTop = -(to + (from - to) * left ** 3);
      if (left > 0) this.frame = requestAnimationFrame(step);
    };
    this.frame = requestAnimationFrame(step);
  }
}
