import { type Clock, isDeepEqual, mapInSlices } from '@/base';

interface Answer<T> {
  idOf: (item: T) => unknown;
  /** The list when the service was asked, and as it is now. */
  asked: readonly T[];
  known: readonly T[];
  answer: readonly T[];
}

/** The answer with the known objects wherever they say the same, so that these are neither painted nor stored again. */
export function reuseKnown<T>(
  answer: readonly T[],
  known: readonly T[],
  idOf: (item: T) => unknown,
  clock: Clock,
): Promise<T[]> {
  const now = byId(known, idOf);
  const reuse = (item: T) => {
    const ours = now.get(idOf(item));
    return ours !== undefined && isDeepEqual(ours, item) ? ours : item;
  };
  return mapInSlices(answer, reuse, clock);
}

/** The service's answer, but for what has changed here since it was asked: that is newer. */
export function mergeAnswer<T>({ idOf, asked, known, answer }: Answer<T>): readonly T[] {
  if (known === asked) return keepSame(known, answer);
  const now = byId(known, idOf);
  const before = byId(asked, idOf);
  const answered = new Set(answer.map(idOf));
  const added = known.filter((item) => !before.has(idOf(item)) && !answered.has(idOf(item)));
  const merged = answer.flatMap((item) => {
    const ours = now.get(idOf(item));
    return ours === before.get(idOf(item)) ? item : (ours ?? []);
  });
  return keepSame(known, [...added, ...merged]);
}

/** The list as it was when nothing in it has changed. */
export function keepSame<T>(known: readonly T[], next: readonly T[]): readonly T[] {
  return known.length === next.length && known.every((item, index) => item === next[index]) ? known : next;
}

function byId<T>(items: readonly T[], idOf: (item: T) => unknown): Map<unknown, T> {
  return new Map(items.map((item) => [idOf(item), item]));
}
