import { swallowNextClick } from './swallowNextClick';

const slopPx = 8;
/** So far the mouse has to go, or so fast (px per ms), to turn the page. */
const turnShare = 0.4;
const turnSpeed = 0.5;

/** Lets a held mouse move pages that stand side by side, as a finger does. */
export function attachMouseDrag(pages: HTMLElement): () => void {
  let start: { x: number; y: number; left: number; atMs: number } | null = null;
  let isDragging = false;

  const onDown = (event: MouseEvent) => {
    if (event.button !== 0) return;
    start = { x: event.clientX, y: event.clientY, left: pages.scrollLeft, atMs: event.timeStamp };
  };

  const onMove = (event: MouseEvent) => {
    if (!start) return;
    const moved = event.clientX - start.x;
    if (!isDragging) {
      const across = Math.abs(event.clientY - start.y);
      if (across > slopPx) start = null;
      if (!start || Math.abs(moved) < slopPx) return;
      isDragging = true;
      pages.style.scrollSnapType = 'none';
    }
    event.preventDefault();
    pages.scrollLeft = start.left - moved;
  };

  const onUp = (event: MouseEvent) => {
    const from = start;
    start = null;
    if (!from || !isDragging) return;
    isDragging = false;
    const moved = event.clientX - from.x;
    const width = pages.clientWidth;
    const speed = Math.abs(moved) / Math.max(1, event.timeStamp - from.atMs);
    const turns = Math.abs(moved) > width * turnShare || speed > turnSpeed ? -Math.sign(moved) : 0;
    const target = (Math.round(from.left / width) + turns) * width;
    pages.scrollTo({ left: target, behavior: 'smooth' });
    swallowNextClick(pages);
    settle();
  };

  /** The pages snap again once one of them stands in its place. */
  const settle = () => {
    if (!isDragging && !isBetweenPages(pages)) pages.style.scrollSnapType = '';
  };

  const listeners = new AbortController();
  const options = { signal: listeners.signal };
  pages.addEventListener('mousedown', onDown, options);
  window.addEventListener('mousemove', onMove, options);
  window.addEventListener('mouseup', onUp, options);
  // Selected text or a picture is dragged away, and nobody hears of the mouse until it is dropped.
  pages.addEventListener('dragstart', onUp, options);
  pages.addEventListener('scroll', settle, { ...options, passive: true });
  return () => listeners.abort();
}

/** Whether parts of two pages are in sight. */
export function isBetweenPages({ scrollLeft, clientWidth }: HTMLElement): boolean {
  const at = scrollLeft / clientWidth;
  return Math.abs(at - Math.round(at)) > 0.01;
}
