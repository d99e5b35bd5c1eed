import { swallowNextClick } from '../swallowNextClick';

const slopPx = 6;

/** What a list that stands at its top can be pulled by. */
export interface Pullable {
  readonly state: { readonly isRefreshing: boolean };
  /** The finger is so far below where it took hold. */
  drag(travelPx: number): void;
  release(): Promise<void>;
  /** Something else took the finger. */
  cancel(): void;
}

/** Lets a finger or the mouse pull a list that stands at its top. Every other move stays the list's own. */
export function attachPull(list: HTMLElement, target: Pullable): () => void {
  let start: { x: number; y: number } | null = null;
  let isPulling = false;

  const begin = (x: number, y: number) => {
    start = list.scrollTop <= 0 && !target.state.isRefreshing ? { x, y } : null;
  };
  /** True when the move belongs to the pull. */
  const move = (x: number, y: number): boolean => {
    if (!start) return false;
    const down = y - start.y;
    if (!isPulling) {
      const aside = Math.abs(x - start.x);
      if (aside > slopPx || down < -slopPx || list.scrollTop > 0) start = null;
      if (!start || down < slopPx || aside > down) return false;
      isPulling = true;
    }
    target.drag(down - slopPx);
    return true;
  };
  const end = (isReleased: boolean) => {
    start = null;
    if (!isPulling) return;
    isPulling = false;
    if (isReleased) void target.release();
    else target.cancel();
  };

  const onTouchStart = ({ touches: [touch, second] }: TouchEvent) => {
    if (second) end(false);
    else begin(touch!.clientX, touch!.clientY);
  };
  const onTouchMove = (event: TouchEvent) => {
    const touch = event.touches[0]!;
    // Once the browser scrolls, the finger is no longer ours.
    if (!event.cancelable && !isPulling) start = null;
    if (move(touch.clientX, touch.clientY) && event.cancelable) event.preventDefault();
  };
  const onTouchEnd = (event: TouchEvent) => end(event.type === 'touchend');

  const onMouseDown = (event: MouseEvent) => {
    if (event.button === 0) begin(event.clientX, event.clientY);
  };
  const onMouseMove = (event: MouseEvent) => {
    if (move(event.clientX, event.clientY)) event.preventDefault();
  };
  const onMouseUp = () => {
    if (isPulling) swallowNextClick(list);
    end(true);
  };

  const listeners = new AbortController();
  const options = { signal: listeners.signal };
  list.addEventListener('touchstart', onTouchStart, { ...options, passive: true });
  // A listener that may keep the list from scrolling makes every scroll wait for the scripts.
  let isAtTop = false;
  const onScroll = () => {
    if (list.scrollTop <= 0 === isAtTop) return;
    isAtTop = !isAtTop;
    if (isAtTop) list.addEventListener('touchmove', onTouchMove, { ...options, passive: false });
    else list.removeEventListener('touchmove', onTouchMove);
  };
  list.addEventListener('scroll', onScroll, { ...options, passive: true });
  onScroll();
  list.addEventListener('touchend', onTouchEnd, options);
  list.addEventListener('touchcancel', onTouchEnd, options);
  list.addEventListener('mousedown', onMouseDown, options);
  window.addEventListener('mousemove', onMouseMove, options);
  window.addEventListener('mouseup', onMouseUp, options);
  // Selected text or a picture is dragged away, and nobody hears of the mouse until it is dropped.
  list.addEventListener('dragstart', () => end(false), options);
  return () => listeners.abort();
}
