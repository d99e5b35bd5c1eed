const restMs = 1000;

/** While a list within one tab scrolls, the others are left out of the page, so that no frame is spent on them. */
export function attachTabRest(pages: HTMLElement): () => void {
  let lastMs = 0;
  let timer = 0;
  const bringBack = () => {
    clearTimeout(timer);
    timer = 0;
    delete pages.dataset.alone;
  };
  const look = () => {
    const leftMs = lastMs + restMs - performance.now();
    if (leftMs > 0) timer = window.setTimeout(look, leftMs);
    else bringBack();
  };
  const onScroll = ({ target }: Event) => {
    // The pages themselves move: the next one comes into sight.
    if (target === pages) return bringBack();
    lastMs = performance.now();
    // Once a scroll: writing even the same value would cost each frame its time.
    if (timer) return;
    pages.dataset.alone = '';
    timer = window.setTimeout(look, restMs);
  };
  pages.addEventListener('scroll', onScroll, { capture: true, passive: true });
  return () => {
    bringBack();
    pages.removeEventListener('scroll', onScroll, { capture: true });
  };
}
