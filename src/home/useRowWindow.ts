import { type RefObject, useEffect, useState } from 'react';

const renderedAheadPx = 600;

/**
 * Which rows of a list stand near the screen. Rows of one height need no measuring, so this small hook does in the
 * first load what a library for long lists does elsewhere.
 */
export function useRowWindow(
  list: RefObject<HTMLElement | null>,
  count: number,
  rowHeight: number,
): { first: number; end: number } {
  // The first picture doesn't wait for the list to be measured.
  const [range, setRange] = useState(() => rangeAt(0, innerHeight, rowHeight));

  useEffect(() => {
    const element = list.current!;
    const look = () => {
      const next = rangeAt(element.scrollTop, element.clientHeight || innerHeight, rowHeight);
      setRange((last) => (last.first === next.first && last.end === next.end ? last : next));
    };
    look();
    const observer = new ResizeObserver(look);
    observer.observe(element);
    element.addEventListener('scroll', look, { passive: true });
    return () => {
      observer.disconnect();
      element.removeEventListener('scroll', look);
    };
  }, [list, rowHeight]);

  const end = Math.min(count, range.end);
  return { first: Math.min(range.first, end), end };
}

/** Moves in steps of several rows, so that scrolling repaints the list seldom. */
function rangeAt(top: number, height: number, rowHeight: number): { first: number; end: number } {
  const step = 4;
  const first = Math.floor((top - renderedAheadPx) / rowHeight / step) * step;
  const end = Math.ceil((top + height + renderedAheadPx) / rowHeight / step) * step;
  return { first: Math.max(0, first), end };
}
