import { swallowNextClick } from '@/ui';

const holdMs = 400;
const slopPx = 10;

interface Hold {
  onStart(x: number, y: number): void;
  onMove(x: number, y: number): void;
  onEnd(): void;
  /** Something else took the finger. */
  onCancel(): void;
}

/**
 * Lets an element be held, and the finger then slide while nothing scrolls. The click at its end is swallowed. Give
 * the element `user-select: none`.
 */
export function attachHold(element: HTMLElement, hold: Hold): () => void {
  let start: { x: number; y: number } | null = null;
  let timer = 0;
  let isHeld = false;
  let isFinger = false;
  let release: () => void = () => {};

  const leave = () => {
    clearTimeout(timer);
    start = null;
    isHeld = false;
    release();
    release = () => {};
  };
  const end = (isCancelled: boolean) => {
    const wasHeld = isHeld;
    leave();
    if (!wasHeld) return;
    // It may land on what the end of the hold has just opened.
    swallowNextClick(document.documentElement);
    if (isCancelled) hold.onCancel();
    else hold.onEnd();
  };
  const listeners = new AbortController();
  const { signal } = listeners;
  element.addEventListener(
    'pointerdown',
    ({ button, isPrimary, pointerType, clientX: x, clientY: y }) => {
      if (button !== 0 || !isPrimary) return;
      start = { x, y };
      isFinger = pointerType === 'touch';
      timer = window.setTimeout(() => {
        isHeld = true;
        if (isFinger) release = keepFromScrolling(element);
        hold.onStart(x, y);
      }, holdMs);
    },
    { signal },
  );
  // A held finger is followed by its touches: the browser ends its pointer as soon as it would scroll.
  const isByTouch = () => isHeld && isFinger;
  window.addEventListener(
    'pointermove',
    ({ clientX: x, clientY: y }) => {
      if (isByTouch()) return;
      if (isHeld) hold.onMove(x, y);
      else if (start && Math.hypot(x - start.x, y - start.y) > slopPx) leave();
    },
    { signal },
  );
  window.addEventListener('pointerup', () => isByTouch() || end(false), { signal });
  window.addEventListener('pointercancel', () => isByTouch() || end(true), { signal });
  const onTouchMove = (event: TouchEvent) => {
    if (!isHeld) return;
    event.stopImmediatePropagation();
    hold.onMove(event.touches[0]!.clientX, event.touches[0]!.clientY);
  };
  element.addEventListener('touchmove', onTouchMove, { signal, passive: true });
  element.addEventListener('touchend', () => isByTouch() && end(false), { signal });
  element.addEventListener('touchcancel', () => isByTouch() && end(true), { signal });
  // Whoever else drags with the mouse has to wait.
  const keepFromOthers = (event: Event) => {
    if (!isHeld) return;
    event.stopImmediatePropagation();
    event.preventDefault();
  };
  window.addEventListener('mousemove', keepFromOthers, { signal, capture: true });
  element.addEventListener('contextmenu', (event) => event.preventDefault(), { signal });
  return () => {
    listeners.abort();
    end(true);
  };
}

/**
 * Holds still whatever could scroll around an element. Preventing the touch moves would do it too, but the browser
 * then waits for the scripts whenever a finger scrolls from there.
 */
function keepFromScrolling(element: HTMLElement): () => void {
  const held: HTMLElement[] = [];
  for (let at = element.parentElement; at; at = at.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(at).overflow)) held.push(at);
  }
  for (const scroller of held) scroller.style.overflow = 'hidden';
  return () => {
    for (const scroller of held) scroller.style.overflow = '';
  };
}
