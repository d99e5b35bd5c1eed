import { useRef, useSyncExternalStore } from 'react';
import type { Listener } from './Store';

interface Readable<State> {
  readonly state: State;
  subscribe(listener: Listener): () => void;
}

/** What `select` picks from the store. The component repaints only when the pick changes by `isSame`. */
export function useStore<State, Pick>(
  store: Readable<State>,
  select: (state: State) => Pick,
  isSame: (a: Pick, b: Pick) => boolean = Object.is,
): Pick {
  const last = useRef<{ value: Pick } | null>(null);
  return useSyncExternalStore(store.subscribe, () => {
    const value = select(store.state);
    if (!last.current || !isSame(last.current.value, value)) last.current = { value };
    return last.current.value;
  });
}

/** For picks that build a new object or list each time: the same when every member is. */
export function isShallowEqual(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b) return false;
  const keys = Object.keys(a);
  return (
    keys.length === Object.keys(b).length &&
    keys.every((key) => Object.is((a as never)[key], (b as never)[key]))
  );
}
