import { createContext, use, useEffect, useRef } from 'react';
import { useStore } from '@/base';
import type { PageControls } from './Navigator';
import { nav } from './nav';

const rootControls: PageControls = { isRoot: true, close() {}, back: () => false, setCloseGuard() {} };

export const LayerContext = createContext({ id: 0, controls: rootControls });

/** What the page, sheet, dialog or popup around the component can do with itself. Never repaints by itself. */
export function usePage<Result = unknown>(): PageControls<Result> {
  return use(LayerContext).controls;
}

/** Whether nothing lies over the page: a covered page stays mounted and may want to rest. */
export function useIsTop(): boolean {
  const { id } = use(LayerContext);
  return useStore(
    nav,
    ({ entries }) => (entries.findLast((entry) => entry.phase !== 'leaving')?.id ?? 0) === id,
  );
}

/**
 * Calls `onReturn` each time the last page over this one has closed. What a page shows may have changed meanwhile, so
 * this is where it asks for it again.
 */
export function useReturn(onReturn: () => void): void {
  const { id } = use(LayerContext);
  const latest = useRef(onReturn);
  latest.current = onReturn;
  useEffect(() => {
    let wasCovered = nav.isUnderPage(id);
    return nav.subscribe(() => {
      const isCovered = nav.isUnderPage(id);
      const isBack = wasCovered && !isCovered;
      wasCovered = isCovered;
      if (isBack) latest.current();
    });
  }, [id]);
}
