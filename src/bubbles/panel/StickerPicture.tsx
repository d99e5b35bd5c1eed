/*
 * Puts off the loading of a sticker's picture until its box, which is laid out from the start, is
 * seen by an observer.
 */
import { useEffect, useRef, useState } from 'react';
import { BrokenImageIcon, Spinner, VemoCachedNetImage } from '@/ui';
import css from './stickers.module.css';

/** A sticker as large as the box around it. Its picture loads once it comes near the screen. */
export function StickerPicture({ url }: { url: string }) {
  const box = useRef<HTMLSpanElement>(null);
  // Never goes back to false, so a picture stays in place when it is scrolled away.
  const [isNear, setNear] = useState(false);
  useEffect(() => {
    // Without options the observer measures against the viewport with no margin.
    const observer = new IntersectionObserver(([entry]) => {
      if (!entry?.isIntersecting) return;
      setNear(true);
      observer.disconnect();
    });
    observer.observe(box.current!);
    // Needed for a box that goes away before it was ever seen.
    return () => observer.disconnect();
  }, []);
  return (
    <span ref={box} className={css.picture}>
      {isNear && (
        <VemoCachedNetImage
          url={url}
          width="100%"
          height="100%"
          fit="contain"
          placeholder={<Spinner size={18} />}
          error={<BrokenImageIcon color="#cccccc" />}
        />
      )}
    </span>
  );
}
