import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react';
import { useStore } from '@/base';
import { attachMouseDrag, isBetweenPages } from '@/ui';
import { attachRest } from './attachRest';
import type { HomeTabs } from './HomeTabs';
import css from './TabPager.module.css';

const restMs = 100;

/** The tabs' pages side by side. All stay mounted and keep their place; a swipe moves between them. */
export function TabPager({ tabs, children }: { tabs: HomeTabs; children: ReactNode }) {
  const { index, jumps } = useStore(tabs, (state) => state);
  const pager = useRef<HTMLDivElement>(null);
  const rest = useRef(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a swipe changes the index too, and must not be answered.
  useLayoutEffect(() => {
    const pages = pager.current!;
    pages.scrollTo({ left: index * pages.clientWidth, behavior: 'instant' });
  }, [jumps]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever held the keyboard is on another page now.
  useEffect(() => {
    if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur();
  }, [index]);

  useEffect(() => attachMouseDrag(pager.current!), []);
  useEffect(() => attachRest(pager.current!), []);
  useEffect(() => () => clearTimeout(rest.current), []);

  const onScroll = () => {
    const pages = pager.current!;
    const nearest = Math.round(pages.scrollLeft / pages.clientWidth);
    if (nearest !== tabs.state.index) tabs.swipedTo(nearest, false);
    clearTimeout(rest.current);
    rest.current = window.setTimeout(() => {
      // A finger may hold the pages still between two of them.
      if (isBetweenPages(pages)) return;
      if (nearest !== tabs.state.index) tabs.swipedTo(nearest, true);
    }, restMs);
  };

  return (
    <div ref={pager} className={css.pager} onScroll={onScroll}>
      {children}
    </div>
  );
}

interface TabPageProps {
  tabs: HomeTabs;
  at: number;
  bar?: ReactNode;
  children: ReactNode;
}

/** One page of the pager, with the title bar that belongs to its tab. */
export function TabPage({ tabs, at, bar, children }: TabPageProps) {
  const awayBy = useStore(tabs, ({ index }) => Math.abs(index - at));
  const wasCurrent = useRef(false);
  wasCurrent.current ||= awayBy === 0;
  // A page that was never open is made ready for the first tap on its tab.
  const isFar = awayBy > 1 && wasCurrent.current;
  return (
    <section
      className={`${css.page} ${awayBy > 0 ? css.away : ''} ${isFar ? css.far : ''}`}
      inert={awayBy > 0}
    >
      {bar}
      <div className={css.body}>{children}</div>
    </section>
  );
}
