import {
  type CSSProperties,
  type ReactNode,
  type Ref,
  useEffect,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';
import { clamp, debugLog, useStore } from '@/base';
import { useListTop } from '../useListTop';
import { attachPull } from './attachPull';
import css from './PullRefresh.module.css';
import { PullToRefresh, triggerDistance } from './PullToRefresh';

interface VemoPullRefreshProps {
  onRefresh: () => Promise<unknown>;
  /** The list's rows; the control scrolls them itself. */
  children: ReactNode;
  /** The scrolling element. */
  scrollRef?: Ref<HTMLDivElement>;
  /** Tells one list from another, which begins at its top; see `useListTop`. */
  listed?: unknown;
  /** False where something else stands at the right edge. */
  hasScrollbar?: boolean;
}

const indicatorExtent = 48;

/** A scrolling list that refreshes when it is pulled down past its top. It is as large as the box around it. */
export function VemoPullRefresh({
  onRefresh,
  children,
  scrollRef,
  listed,
  hasScrollbar = true,
}: VemoPullRefreshProps) {
  const latest = useRef(onRefresh);
  latest.current = onRefresh;
  const [gesture] = useState(
    () =>
      new PullToRefresh(() =>
        latest.current().catch((error) => debugLog('[ui]', 'a refresh failed:', error)),
      ),
  );
  const { pull, isRefreshing } = useStore(gesture, (state) => state);
  const list = useRef<HTMLDivElement>(null);
  useImperativeHandle(scrollRef, () => list.current!, []);
  useEffect(() => attachPull(list.current!, gesture), [gesture]);
  useListTop(listed, () => list.current);

  const isShown = isRefreshing || pull > 6;
  const offset = isRefreshing ? indicatorExtent : pull;
  return (
    <div className={css.frame}>
      {isShown && (
        <div className={css.dots} style={{ top: isRefreshing ? 17 : Math.max(6, pull * 0.42 - 4) }}>
          <VemoRefreshDots active={isRefreshing} progress={isRefreshing ? 1 : pull / triggerDistance} />
        </div>
      )}
      <div ref={list} className={`${css.list} ${hasScrollbar ? '' : css.bare}`}>
        <div
          className={pull > 0 ? undefined : css.settling}
          style={{ transform: offset > 0 ? `translateY(${offset}px)` : undefined }}
        >
          {children}
        </div>
      </div>
    </div>
  );
}

/** Three dots that grow and turn green with the pull, and run as a wave while `active`. */
export function VemoRefreshDots({ active, progress }: { active: boolean; progress: number }) {
  const level = clamp(progress, 0, 1);
  const style = {
    opacity: Math.min(1, level * 0.75 + 0.25),
    '--level': level,
  } as CSSProperties;
  return (
    <span className={`${css.row} ${active ? css.active : ''}`} style={style}>
      <i />
      <i />
      <i />
    </span>
  );
}
