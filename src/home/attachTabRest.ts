const restMs = 1000;

/** While a list within one tab scrolls, the others are left out of the page, so that no frame is spent on them. */
export function attachTabRest(pages: HTMLElement): () => void {
  let timer = 0;
  const bringBack = () => {
    clearTimeout(timer);
    delete pages.dataset.alone;
  };
  const onScroll = ({ target }: Event) => {
    // The pages themselves move: the next one comes into sight.
    if (target === pages) return bringBack();
    clearTimeout(timer);
    timer = window.setTimeout(bringBack, restMs);
    pages.dataset.alone = '';
  };
  pages.addEventListener('scroll', onScroll, { capture: true, passive: true });
  return () => {
    bringBack();
    pages.removeEventListener('scroll', onScroll, { capture: true });
  };
}
