import { type ReactNode, type RefObject, useEffect, useRef, useState } from 'react';
import css from './DiscoverPage.module.css';

interface FeedRowProps {
  scroller: RefObject<HTMLDivElement | null>;
  /** Is built at once. The others wait until the reader comes near. */
  isFirst: boolean;
  onNear?: () => void;
  children: ReactNode;
}

/** A place in the feed. It is filled well before it comes into sight, and then stays. */
export function FeedRow({ scroller, isFirst, onNear, children }: FeedRowProps) {
  const row = useRef<HTMLLIElement>(null);
  const [isFilled, setIsFilled] = useState(isFirst);
  const near = useRef(onNear);
  near.current = onNear;
  const isWatched = !isFilled || onNear !== undefined;
  useEffect(() => {
    if (!isWatched) return;
    const observer = new IntersectionObserver(
      (entries) => {
        if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
        setIsFilled(true);
        near.current?.();
      },
      { root: scroller.current, rootMargin: '1200px 0px' },
    );
    observer.observe(row.current!);
    return () => observer.disconnect();
  }, [isWatched, scroller]);
  return (
    <li ref={row} className={isFilled ? css.row : css.unfilled}>
      {isFilled && children}
    </li>
  );
}
