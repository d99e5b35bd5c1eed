import { type FocusEvent, type ReactNode, useEffect, useLayoutEffect } from 'react';
import { systemClock, useStore } from '@/base';
import { makeBrowserHistory } from './browserHistory';
import { CrashGuard, type PageFallback } from './CrashGuard';
import { HistorySync } from './HistorySync';
import { ignoreSecondTap } from './ignoreSecondTap';
import { keepTapsInPlace } from './keepTapsInPlace';
import { Layer } from './Layer';
import css from './Layer.module.css';
import { isCovered } from './Navigator';
import { nav } from './nav';

interface NavHostProps {
  root: ReactNode;
  fallback: PageFallback;
}

/** Shows the root view and everything that is open over it. */
export function NavHost({ root, fallback }: NavHostProps) {
  const entries = useStore(nav, (state) => state.entries);
  const top = entries.findLastIndex((entry) => entry.phase !== 'leaving');

  const hasWide = entries.some(({ options }) => options.isWide);
  useLayoutEffect(() => {
    document.documentElement.toggleAttribute('data-wide', hasWide);
  }, [hasWide]);

  useEffect(() => new HistorySync(nav, makeBrowserHistory(), systemClock).start(), []);

  useEffect(() => ignoreSecondTap(nav), []);
  useEffect(() => keepTapsInPlace(), []);

  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key === 'Escape' && !event.defaultPrevented && !event.isComposing) nav.back();
    };
    addEventListener('keydown', onKeyDown);
    return () => removeEventListener('keydown', onKeyDown);
  }, []);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only watches over the focus.
    <div className={css.host} onFocus={keepFocusOnTop}>
      <section
        data-kind="page"
        aria-hidden={top !== -1 || undefined}
        className={`${css.layer} ${css.page} ${isCovered(entries, -1) ? css.hidden : ''}`}
      >
        <div className={css.surface}>
          <CrashGuard fallback={fallback}>{root}</CrashGuard>
        </div>
      </section>
      {entries.map((entry, index) => (
        <Layer
          key={entry.id}
          entry={entry}
          isTop={index === top}
          isHidden={isCovered(entries, index)}
          fallback={fallback}
        />
      ))}
    </div>
  );
}

/**
 * Whatever lies below the top is out of reach: for touches by the layers over it, for the keyboard by this. "inert"
 * would do both, but makes the browser style all that is below anew, at each opening and closing.
 */
function keepFocusOnTop({ target, currentTarget }: FocusEvent<HTMLElement>): void {
  const layer = [...currentTarget.children].find((child) => child.contains(target));
  if (!layer?.ariaHidden) return;
  const top = currentTarget.querySelector<HTMLElement>(':scope > :not([aria-hidden]) > :last-child');
  top?.focus({ preventScroll: true });
}
