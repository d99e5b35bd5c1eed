import { useLayoutEffect, useRef } from 'react';

/**
 * Takes the reader to the top when another list has taken the place of the one before, as after a search. `list` tells
 * one from the other, such as the words searched for: a list that is merely refreshed stays where it is.
 */
export function useListTop(list: unknown, scroller: () => HTMLElement | null): void {
  const shown = useRef(list);
  useLayoutEffect(() => {
    if (Object.is(shown.current, list)) return;
    shown.current = list;
    const area = scroller();
    if (area && area.scrollTop > 0) goToTop(area);
  });
}

function goToTop(area: HTMLElement): void {
  // A glide would run on in the new list. The browser ends it when it has to lay the area out anew.
  area.style.display = 'none';
  void area.offsetHeight;
  area.style.removeProperty('display');
  area.scrollTop = 0;
  // The browser's own event comes so late that a long list would be blank for a moment.
  area.dispatchEvent(new Event('scroll'));
}
