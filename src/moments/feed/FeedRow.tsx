import { type ReactNode, type RefObject, startTransition, useEffect, useRef, useState } from 'react';
import { momentParts } from '../card/MomentCard';
import css from './DiscoverPage.module.css';

/** How far from being seen a place is filled. */
const aheadPx = 1200;
/** So close to being seen, an empty place is worse than a late frame. */
const atOncePx = 400;
/** How high a place is taken to be that was never filled. */
const usualPx = 320;
const nearEndPx = 120;

interface FeedRowProps {
  scroller: RefObject<HTMLDivElement | null>;
  /** Is built at once. The others wait until the reader comes near. */
  isFirst: boolean;
  /** Told when the reader comes near, or is. */
  onNear?: () => void;
  /** Builds so many parts of the moment. */
  children: (parts: number) => ReactNode;
}

/**
 * A place in the feed. It is filled well before it comes into sight, part by part, as all of a moment at once would hold
 * the page up. It keeps its height while it is far away, and until all of it is there.
 */
export function FeedRow({ scroller, isFirst, onNear, children }: FeedRowProps) {
  const row = useRef<HTMLLIElement>(null);
  const isNearNow = useRef(false);
  const [parts, setParts] = useState(isFirst ? momentParts : 0);
  const [heightPx, setHeightPx] = useState(0);
  useNearness(row, scroller, `${aheadPx}px 0px`, (isNear) => {
    // A page that is out of sight shows the same when it is back.
    if (!isRendered(row.current!)) return;
    if (!isNear && parts === momentParts) setHeightPx(row.current!.getBoundingClientRect().height);
    isNearNow.current = isNear;
    if (isNear) {
      inTurn(() => isNearNow.current && setParts((now) => Math.max(now, 1)));
      onNear?.();
    } else {
      startTransition(() => setParts(0));
    }
  });
  useNearness(row, scroller, `${atOncePx}px 0px`, (isNear) => {
    if (isNear && isRendered(row.current!)) setParts(momentParts);
  });
  // A row that has got something to tell while the reader was near tells it now.
  const hasNews = onNear !== undefined;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the next one is told when the reader comes near again.
  useEffect(() => {
    if (hasNews && isNearNow.current) onNear?.();
  }, [hasNews]);
  useEffect(() => {
    if (parts === 0 || parts === momentParts) return;
    return inTurn(() => setParts((now) => (now === parts ? parts + 1 : now)));
  }, [parts]);
  const minHeight = parts === momentParts ? undefined : heightPx || usualPx;
  return (
    <li ref={row} className={css.row} style={{ minHeight }}>
      {parts > 0 && children(parts)}
    </li>
  );
}

const waiting = new Set<() => void>();
let isTurnNear = false;

/**
 * Builds something once what is there is painted, in the pauses of scrolling. There is one turn per frame, as the parts
 * of two moments together would hold the page up. The returned function gives the turn up.
 */
function inTurn(build: () => void): () => void {
  waiting.add(build);
  expectTurn();
  return () => waiting.delete(build);
}

function expectTurn(): void {
  if (isTurnNear || waiting.size === 0) return;
  isTurnNear = true;
  requestAnimationFrame(() => {
    isTurnNear = false;
    const [build] = waiting;
    if (!build) return;
    waiting.delete(build);
    startTransition(build);
    expectTurn();
  });
}

/** Whether the page around the element isn't hidden. Browsers that can't tell don't know the way pages are hidden either. */
function isRendered(element: HTMLElement): boolean {
  return !('checkVisibility' in element) || element.checkVisibility();
}

/**
 * Asks for more shortly before the reader gets to the end, and whenever they try to go on from there. Give each length
 * of the list an end of its own.
 */
export function FeedEnd({ scroller, onNear }: Pick<FeedRowProps, 'scroller'> & { onNear: () => void }) {
  const end = useRef<HTMLLIElement>(null);
  const isNearNow = useRef(false);
  const latest = useRef(onNear);
  latest.current = onNear;
  useNearness(end, scroller, `0px 0px ${nearEndPx}px`, (isNear) => {
    isNearNow.current = isNear;
    if (isNear) onNear();
  });
  useEffect(() => {
    const goOn = () => isNearNow.current && latest.current();
    const listeners = new AbortController();
    // At the very end a finger or a wheel moves nothing any more.
    for (const type of ['scroll', 'touchmove', 'wheel'])
      scroller.current!.addEventListener(type, goOn, { passive: true, signal: listeners.signal });
    return () => listeners.abort();
  }, [scroller]);
  return <li ref={end} />;
}

/** Tells each time when the element comes near the visible part of the list, and when it leaves. */
function useNearness(
  element: RefObject<HTMLElement | null>,
  scroller: RefObject<HTMLElement | null>,
  rootMargin: string,
  onChange: (isNear: boolean) => void,
): void {
  const latest = useRef(onChange);
  latest.current = onChange;
  useEffect(() => {
    const { observer, listeners } = watchOf(scroller.current!, rootMargin);
    const observed = element.current!;
    listeners.set(observed, (isNear) => latest.current(isNear));
    observer.observe(observed);
    return () => observer.unobserve(observed);
  }, [element, scroller, rootMargin]);
}

interface Watch {
  observer: IntersectionObserver;
  listeners: WeakMap<Element, (isNear: boolean) => void>;
}

const watches = new WeakMap<Element, Map<string, Watch>>();

/** One for a whole list: hundreds of them would take a good part of every frame. */
function watchOf(root: Element, rootMargin: string): Watch {
  const ofRoot = watches.get(root) ?? new Map<string, Watch>();
  watches.set(root, ofRoot);
  const watch = ofRoot.get(rootMargin) ?? startWatch(root, rootMargin);
  ofRoot.set(rootMargin, watch);
  return watch;
}

function startWatch(root: Element, rootMargin: string): Watch {
  const listeners: Watch['listeners'] = new WeakMap();
  const tell = (entries: IntersectionObserverEntry[]) => {
    for (const { target, isIntersecting } of entries) listeners.get(target)?.(isIntersecting);
  };
  return { observer: new IntersectionObserver(tell, { root, rootMargin }), listeners };
}
