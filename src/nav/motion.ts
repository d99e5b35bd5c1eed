import type { EntryKind, ShowOptions } from './Navigator';

/** How an element looks at a progress between 0 (out of sight) and 1 (in place). */
type Look = (progress: number) => Keyframe;
export type Part = [element: HTMLElement, look: Look];

const slideIn: Look = (p) => ({ transform: `translateX(${(1 - p) * 100}%)` });
const slideUp: Look = (p) => ({ transform: `translateY(${(1 - p) * 100}%)` });
const fade: Look = (p) => ({ opacity: p });
const grow: Look = (p) => ({ opacity: p, transform: `scale(${0.92 + 0.08 * p})` });
const giveWay: Look = (p) => ({ transform: `translateX(${p * -28}%)` });

/** What moves when a layer comes or goes: its barrier, its surface, and for a page also all it is about to cover. */
export function partsOf(layer: HTMLElement, kind: EntryKind, transition: ShowOptions['transition']): Part[] {
  const surface = layer.lastElementChild as HTMLElement;
  if (kind === 'page') {
    if (transition === 'fade') return [[surface, fade]];
    return [[surface, slideIn], ...below(layer).map((element): Part => [element, giveWay])];
  }
  const barrier: Part = [layer.firstElementChild as HTMLElement, fade];
  return [barrier, [surface, { sheet: slideUp, dialog: grow, popup: fade }[kind]]];
}

function below(layer: HTMLElement): HTMLElement[] {
  const found: HTMLElement[] = [];
  let next = layer.previousElementSibling;
  while (next instanceof HTMLElement) {
    found.push(next);
    next = next.dataset.kind === 'page' ? null : next.previousElementSibling;
  }
  return found;
}

const enterMs: Record<EntryKind, number> = { page: 320, sheet: 280, dialog: 180, popup: 140 };
const leaveMs: Record<EntryKind, number> = { page: 260, sheet: 220, dialog: 140, popup: 120 };

/**
 * Moves a layer in and out. Only transforms and opacity change, by the browser's own animations, so that a busy
 * page doesn't make them stutter. A new move starts from where the last one stands.
 */
export class Motion {
  private animations: Animation[] = [];
  private from = 0;
  private to = 0;

  constructor(
    private readonly kind: EntryKind,
    private readonly findParts: () => Part[],
  ) {}

  enter(done: () => void): void {
    this.run(1, enterMs[this.kind], done);
  }

  leave(done: () => void): void {
    this.run(0, leaveMs[this.kind], done);
  }

  /** Stands still at a progress, under a finger. */
  hold(progress: number): void {
    if (this.from !== 0 || this.to !== 1 || this.animations[0]?.playState !== 'paused') {
      this.start(0, 1, { duration: 1, fill: 'both' });
      for (const animation of this.animations) animation.pause();
    }
    for (const animation of this.animations) animation.currentTime = progress;
  }

  /** Cuts the way short. */
  finish(): void {
    for (const animation of this.animations) animation.finish();
  }

  stop(): void {
    for (const animation of this.animations) animation.cancel();
    this.animations = [];
  }

  private get progress(): number {
    const part = this.animations[0]?.effect?.getComputedTiming().progress;
    return part == null ? this.to : this.from + (this.to - this.from) * part;
  }

  private run(to: number, fullMs: number, done: () => void): void {
    const from = this.progress;
    const isStill = from === to || matchMedia('(prefers-reduced-motion: reduce)').matches;
    // The last stretch of a drag is short, yet must not jump.
    const duration = isStill ? 0 : Math.max(100, fullMs * Math.abs(to - from));
    this.start(from, to, { duration, easing: 'cubic-bezier(0.3, 0.75, 0.2, 1)', fill: 'both' });
    const finish = () => {
      if (to === 1) this.stop();
      done();
    };
    if (isStill) finish();
    else this.animations[0]!.onfinish = finish;
  }

  private start(from: number, to: number, timing: KeyframeAnimationOptions): void {
    this.stop();
    this.animations = this.findParts().map(([element, look]) =>
      element.animate([look(from), look(to)], timing),
    );
    this.from = from;
    this.to = to;
  }
}
