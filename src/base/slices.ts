import { type Clock, sleep, systemClock } from './clock';

const sliceMs = 8;
const shortList = 200;

/** To be awaited every now and then by long work: lets the page paint and hear the user when it is time again. */
function breaths(clock: Clock): () => Promise<void> | undefined {
  let startMs = clock.now();
  return () => {
    // A clock that was set back must not keep the page waiting.
    if (Math.abs(clock.now() - startMs) < sliceMs) return undefined;
    return sleep(clock, 0).then(() => {
      startMs = clock.now();
    });
  };
}

/** `map` for long lists: in slices, so that it doesn't hold the page up. */
export async function mapInSlices<T, R>(
  items: readonly T[],
  change: (item: T) => R,
  clock: Clock = systemClock,
): Promise<R[]> {
  const breath = breaths(clock);
  const changed: R[] = [];
  for (const item of items) {
    if (changed.length % shortList === 0) await breath();
    changed.push(change(item));
  }
  return changed;
}
