import { snapTarget } from './coverMotion';

const restMs = 120;
const lookBackMs = 100;

/** Brings a list that comes to rest with its cover half open to one side. Nothing happens under a finger. */
export function attachCoverSnap(list: HTMLElement, range: number): () => void {
  let steps: { top: number; atMs: number }[] = [];
  let pxPerSecond = 0;
  let isTouched = false;
  let timer = 0;

  const rest = () => {
    if (isTouched) return;
    const top = snapTarget(list.scrollTop, pxPerSecond, range);
    pxPerSecond = 0;
    if (top !== undefined) list.scrollTo({ top, behavior: 'smooth' });
  };
  const waitForRest = () => {
    clearTimeout(timer);
    timer = window.setTimeout(rest, restMs);
  };
  const onScroll = ({ timeStamp: atMs }: Event) => {
    if (list.scrollTop > range * 2) {
      steps = [];
      return;
    }
    steps = [...steps.filter((step) => atMs - step.atMs < lookBackMs), { top: list.scrollTop, atMs }];
    const [first] = steps;
    const isMoving = steps.length > 1;
    // A finger's speed is the one that it had last; a wheel's is the highest, as it slows down by itself.
    const speed = isMoving ? ((list.scrollTop - first!.top) * 1000) / (atMs - first!.atMs) : 0;
    if (isTouched || Math.abs(speed) > Math.abs(pxPerSecond)) pxPerSecond = speed;
    waitForRest();
  };
  const listeners = new AbortController();
  const options = { signal: listeners.signal, passive: true };
  list.addEventListener('scroll', onScroll, options);
  list.addEventListener(
    'touchstart',
    () => {
      isTouched = true;
      pxPerSecond = 0;
      steps = [];
    },
    options,
  );
  const onTouchEnd = ({ touches, timeStamp }: TouchEvent) => {
    isTouched = touches.length > 0;
    // The finger stood still before it left.
    if (timeStamp - (steps.at(-1)?.atMs ?? 0) > lookBackMs) pxPerSecond = 0;
    waitForRest();
  };
  list.addEventListener('touchend', onTouchEnd, options);
  list.addEventListener('touchcancel', onTouchEnd, options);
  return () => {
    listeners.abort();
    clearTimeout(timer);
  };
}
