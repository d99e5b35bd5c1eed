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

/** A sorted copy. A long list is sorted in slices, so that it doesn't hold the page up. */
export async function sortInSlices<T>(
  items: readonly T[],
  compare: (a: T, b: T) => number,
): Promise<readonly T[]> {
  const breath = breaths(systemClock);
  let runs: T[][] = [];
  for (let start = 0; start < items.length; start += shortList) {
    runs.push(items.slice(start, start + shortList).sort(compare));
    await breath();
  }
  while (runs.length > 1) {
    const merged: T[][] = [];
    for (let index = 0; index < runs.length; index += 2) {
      merged.push(await mergeRuns(runs[index]!, runs[index + 1] ?? [], compare, breath));
    }
    runs = merged;
  }
  return runs[0] ?? [];
}

async function mergeRuns<T>(
  a: readonly T[],
  b: readonly T[],
  compare: (a: T, b: T) => number,
  breath: () => Promise<void> | undefined,
): Promise<T[]> {
  const merged: T[] = [];
  let indexOfA = 0;
  for (const item of b) {
    while (indexOfA < a.length && compare(a[indexOfA]!, item) <= 0) merged.push(a[indexOfA++]!);
    merged.push(item);
    if (merged.length % shortList === 0) await breath();
  }
  return merged.concat(a.slice(indexOfA));
}
