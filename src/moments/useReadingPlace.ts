import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { PlaceKeeper } from '@/ui';

/**
 * For a list of moments under a cover. Who has scrolled the cover away keeps their place while moments come and go above;
 * before that, new ones simply appear.
 */
export function useReadingPlace<List extends HTMLElement>(
  rowClass: string,
  coverPx: number,
): RefObject<List | null> {
  const list = useRef<List>(null);
  const place = useRef<PlaceKeeper>(undefined);
  useEffect(() => {
    const rows = list.current!.getElementsByClassName(rowClass);
    let content: HTMLElement = list.current!;
    while (getComputedStyle(content.parentElement!).overflowY !== 'auto') content = content.parentElement!;
    const scroller = content.parentElement!;
    const isReading = () => scroller.scrollTop > coverPx - 1;
    const keeper = new PlaceKeeper({ scroller, content, rows, isReading });
    place.current = keeper;
    return () => keeper.stop();
  }, [rowClass, coverPx]);
  useLayoutEffect(() => place.current?.keep());
  return list;
}
