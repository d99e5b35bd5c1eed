import { createContext, use } from 'react';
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
