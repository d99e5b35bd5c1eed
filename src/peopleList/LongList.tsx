import { useVirtualizer } from '@tanstack/react-virtual';
import {
  type Key,
  memo,
  type ReactNode,
  type Ref,
  useCallback,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import css from './LongList.module.css';

export interface LongListRow {
  key: Key;
  heightPx: number;
  /** Where a line below the row begins; without it there is none. */
  lineFromPx?: number;
  render: () => ReactNode;
}

export interface LongListHandle {
  /** Glides until the row stands at the top. False when there is no such row. */
  jumpTo(key: Key, durationMs: number): boolean;
  /** The row that lies so far below the upper edge; none above the first one. */
  rowAt(belowTopPx: number): LongListRow | undefined;
}

interface LongListProps {
  rows: readonly LongListRow[];
  /** The scrolling element, once there is one. Other things may stand in it above and below the list. */
  scroller: HTMLElement | null;
  ref?: Ref<LongListHandle>;
  /** The rows' heights are guesses; each row is as high as what it shows. */
  isMeasured?: boolean;
}

/** Rows of which only those near the screen exist. */
export function LongList({ rows, scroller, ref, isMeasured = false }: LongListProps) {
  const list = useRef<HTMLDivElement>(null);
  const [above, setAbove] = useState(0);
  // Another function makes the library look at all rows anew.
  const keyAt = useCallback((index: number) => rows[index]!.key, [rows]);
  const virtualizer = useVirtualizer({
    count: rows.length,
    getScrollElement: () => scroller,
    estimateSize: (index) => rows[index]!.heightPx,
    getItemKey: keyAt,
    scrollMargin: above,
    overscan: 8,
    // Painting within the scroll event would hold up the finger.
    useFlushSync: false,
  });

  // Whatever changes the height of what stands above changes that of the box around both.
  useLayoutEffect(() => {
    if (!scroller) return;
    const measure = () => {
      const offset = list.current!.getBoundingClientRect().top - scroller.getBoundingClientRect().top;
      setAbove(Math.round(offset + scroller.scrollTop));
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(list.current!.parentElement!);
    return () => observer.disconnect();
  }, [scroller]);

  useImperativeHandle(ref, () => ({
    jumpTo(key, durationMs) {
      const index = rows.findIndex((row) => row.key === key);
      if (index === -1 || !scroller) return false;
      const heights = rows.slice(0, index).reduce((sum, row) => sum + row.heightPx, above);
      glideTo(scroller, heights, durationMs);
      return true;
    },
    rowAt(belowTopPx) {
      const offset = (scroller?.scrollTop ?? 0) + belowTopPx;
      const item = offset < above ? undefined : virtualizer.getVirtualItemForOffset(offset);
      return item && rows[item.index];
    },
  }));

  return (
    <div ref={list} className={css.list} style={{ height: virtualizer.getTotalSize() }}>
      {virtualizer.getVirtualItems().map(({ key, index, start, size }) => (
        <div
          key={key}
          ref={isMeasured ? virtualizer.measureElement : undefined}
          data-index={index}
          className={`${css.row} ${isMeasured ? '' : css.fixed}`}
          style={{ top: start - above, height: isMeasured ? undefined : size }}
        >
          <Row row={rows[index]!} />
        </div>
      ))}
    </div>
  );
}

/** Painted once, however often the list around it is. */
const Row = memo(({ row }: { row: LongListRow }) => (
  <>
    {row.render()}
    {row.lineFromPx && <hr className={css.line} style={{ left: row.lineFromPx }} />}
  </>
));

const glides = new WeakMap<HTMLElement, number>();

/** Scrolls in a given time, slower towards the end. A later call takes over. */
export function glideTo(area: HTMLElement, target: number, durationMs: number): void {
  cancelAnimationFrame(glides.get(area) ?? 0);
  const from = area.scrollTop;
  const to = Math.min(target, area.scrollHeight - area.clientHeight);
  const began = performance.now();
  const step = (now: number) => {
    const rest = Math.max(0, 1 - Math.max(0, now - began) / durationMs);
    area.scrollTop = to + (from - to) * rest ** 3;
    if (rest > 0) glides.set(area, requestAnimationFrame(step));
  };
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) area.scrollTop = to;
  else step(began);
}
