import { type ReactNode, type RefObject, startTransition, useEffect, useRef, useState } from 'react';
import css from './DiscoverPage.module.css';

/** How far from being seen a place is filled. */
const aheadPx = 1200;
const nearEndPx = 120;

interface FeedRowProps {
  scroller: RefObject<HTMLDivElement | null>;
  /** Is built at once. The others wait until the reader comes near. */
  isFirst: boolean;
  onNear?: () => void;
  children: ReactNode;
}

/** A place in the feed. It is filled well before it comes into sight, and keeps its height while it is far away. */
export function FeedRow({ scroller, isFirst, onNear, children }: FeedRowProps) {
  const row = useRef<HTMLLIElement>(null);
  const [isFilled, setIsFilled] = useState(isFirst);
  const [heightPx, setHeightPx] = useState<number>();
  useNearness(row, scroller, `${aheadPx}px 0px`, (isNear) => {
    const { offsetHeight } = row.current!;
    // A page that is covered has no heights, and shows the same when it is back.
    if (offsetHeight === 0) return;
    if (!isNear && isFilled) setHeightPx(offsetHeight);
    // In the pauses of scrolling.
    startTransition(() => setIsFilled(isNear));
    if (isNear) onNear?.();
  });
  return (
    <li
      ref={row}
      className={isFilled ? css.row : css.unfilled}
      style={isFilled ? undefined : { height: heightPx }}
    >
      {isFilled && children}
    </li>
  );
}

/** Asks for more shortly before the reader gets to the end. Give each length of the list an end of its own. */
export function FeedEnd({ scroller, onNear }: Pick<FeedRowProps, 'scroller'> & { onNear: () => void }) {
  const end = useRef<HTMLLIElement>(null);
  useNearness(end, scroller, `0px 0px ${nearEndPx}px`, (isNear) => isNear && onNear());
  return <li ref={end} />;
}

/** Tells each time when the element comes near the visible part of the list, and when it leaves. */
function useNearness(
  element: RefObject<HTMLElement | null>,
  scroller: RefObject<HTMLElement | null>,
  rootMargin: string,
  onChange: (isNear: boolean) => void,
): void {
  const latest = useRef(onChange);
  latest.current = onChange;
  useEffect(() => {
    const observer = new IntersectionObserver(
      (entries) => {
        latest.current(entries.at(-1)!.isIntersecting);
      },
      { root: scroller.current, rootMargin },
    );
    observer.observe(element.current!);
    return () => observer.disconnect();
  }, [element, scroller, rootMargin]);
}
