import { isBetweenPages } from '@/ui';

const restMs = 3000;

/**
 * Leaves the pages beside the open one out of the browser's work, which grows with all that is painted, until a swipe
 * is about to bring them into sight. At first they stay, to be made ready.
 */
export function attachRest(pages: HTMLElement): () => void {
  let start: Touch | undefined;
  let timer = 0;

  const rest = () => {
    if (isBetweenPages(pages)) wake();
    else pages.toggleAttribute('data-resting', true);
  };
  const wake = () => {
    clearTimeout(timer);
    pages.removeAttribute('data-resting');
    timer = window.setTimeout(rest, restMs);
  };

  const onTouchStart = ({ touches }: TouchEvent) => {
    start = touches[0];
  };
  // The first move tells the direction, a moment before the pages follow it.
  const onTouchMove = ({ touches }: TouchEvent) => {
    const [now] = touches;
    if (!start || !now) return;
    const isSideways = Math.abs(now.clientX - start.clientX) > Math.abs(now.clientY - start.clientY);
    start = undefined;
    if (isSideways) wake();
  };
  const onScroll = (event: Event) => {
    if (event.target === pages && isBetweenPages(pages)) wake();
  };

  const listeners = new AbortController();
  const options = { signal: listeners.signal, passive: true };
  pages.addEventListener('touchstart', onTouchStart, options);
  pages.addEventListener('touchmove', onTouchMove, options);
  pages.addEventListener('scroll', onScroll, options);
  wake();
  return () => {
    listeners.abort();
    clearTimeout(timer);
  };
}
