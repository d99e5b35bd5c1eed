interface KeptList {
  scroller: HTMLElement;
  /** Holds the rows, and changes its height with them. */
  content: HTMLElement;
  /** From top to bottom. */
  rows: HTMLCollection;
  /** The list scrolls from its lower end, as a chat does. */
  isReversed?: boolean;
  /** False where the reader wants to see what comes: at the list's start. */
  isReading: () => boolean;
}

/** The reader looks at the row that lies this far down the list; above it are bars and the ends of other rows. */
const readingShare = 0.2;
/** Where that row goes, one of the next stays in place. */
const anchorCount = 4;

/**
 * Keeps what somebody reads in place while rows between it and the list's start come, go or change their heights.
 * WebKit has no scroll anchoring, so that of the other browsers is turned off, and all behave alike.
 */
export class PlaceKeeper {
  /** Rows and how far each lay from the content's start, which scrolling doesn't change. */
  private anchors: { row: Element; offsetPx: number }[] = [];
  private scrollTop = 0;
  /** Browsers scroll by whole pixels. What is left over would add up. */
  private restPx = 0;
  private readonly observer: ResizeObserver;

  constructor(private readonly list: KeptList) {
    list.scroller.style.overflowAnchor = 'none';
    list.scroller.addEventListener('scroll', this.keep, { passive: true });
    this.observer = new ResizeObserver(this.keep);
    this.observer.observe(list.content);
  }

  stop(): void {
    this.list.scroller.removeEventListener('scroll', this.keep);
    this.observer.disconnect();
  }

  /** To be called when rows have come or gone: together they may have left the height as it was. */
  readonly keep = (): void => {
    const { scroller, isReading } = this.list;
    const { scrollTop, scrollHeight, clientHeight } = scroller;
    if (clientHeight === 0) return;
    const anchor = this.anchors.find(({ row }) => row.isConnected);
    const movedPx = anchor ? this.offsetOf(anchor.row) - anchor.offsetPx : 0;
    // Any scrolling by a script may end the glide after a flick.
    if (Math.abs(movedPx) > 0.1 && isReading()) {
      // A list that has become shorter has been scrolled to its new end already.
      const isAtEnd = Math.abs(scrollTop) >= scrollHeight - clientHeight - 1;
      const from = isAtEnd && Math.abs(this.scrollTop) > Math.abs(scrollTop) ? this.scrollTop : scrollTop;
      const wanted = from + movedPx + this.restPx;
      scroller.scrollTop = wanted;
      const restPx = wanted - scroller.scrollTop;
      this.restPx = Math.abs(restPx) < 1 ? restPx : 0;
    }
    this.scrollTop = scroller.scrollTop;
    this.anchors = this.rowsInSight().map((row) => ({ row, offsetPx: this.offsetOf(row) }));
  };

  private offsetOf(row: Element): number {
    const { content, isReversed } = this.list;
    return row.getBoundingClientRect().top - content.getBoundingClientRect()[isReversed ? 'bottom' : 'top'];
  }

  /** Beginning on the side of the list's start. */
  private rowsInSight(): Element[] {
    const { scroller, rows, isReversed } = this.list;
    const { top, bottom, height } = scroller.getBoundingClientRect();
    const line = isReversed ? bottom : top + readingShare * height;
    const first = Math.max(
      0,
      lastRowWhere(rows, (row) => row.top < line),
    );
    return Array.from({ length: anchorCount }, (_, step) => rows[first + (isReversed ? -step : step)]).filter(
      (row) => row !== undefined,
    );
  }
}

/** The last row that lies so; those before it must lie so too. -1 for none. */
export function lastRowWhere(rows: HTMLCollection, lies: (row: DOMRect) => boolean): number {
  let first = -1;
  let last = rows.length - 1;
  while (first < last) {
    const middle = Math.ceil((first + last) / 2);
    if (lies(rows[middle]!.getBoundingClientRect())) first = middle;
    else last = middle - 1;
  }
  return first;
}
