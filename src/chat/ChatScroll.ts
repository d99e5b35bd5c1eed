import { type Clock, Store } from '@/base';
import { PlaceKeeper } from '@/ui';
import type { ChatStore } from './ChatStore';
import { MessageArea } from './MessageArea';
import { type ListMeasure, ScrollController } from './ScrollController';
import { ChatSelection, type RowSpan } from './selection/ChatSelection';

const lowestRow = 52;
/** The title and the input bar take at least so much of the screen. */
const bars = 100;
/** Few enough that a slow phone keeps up with a finger meanwhile. */
const rowsAtOnce = 8;
const flashMs = 1800;
const glideMs = 320;

interface Shown {
  /** How many of the newest messages are on the page: a screenful at first, all of them soon after. */
  rowCount: number;
  /** So much of the list's top lies behind the notice, and is left free of messages. */
  coveredPx: number;
}

/** Moves the messages of an open chat on the screen. */
export class ChatScroll extends Store<Shown> {
  readonly controller: ScrollController;
  readonly selection: ChatSelection;
  private area: MessageArea | undefined;
  private place: PlaceKeeper | undefined;
  /** The message that the user is led to once it is on the page. */
  private awaitedMsgId = '';
  /** The message that the user was led to and hasn't left since. */
  private ledToMsgId = '';
  private hadNewer = false;

  constructor(
    private readonly chat: ChatStore,
    clock: Clock,
    /** The user drags the messages. */
    private readonly onDrag: () => void,
    locateMsgId: string,
  ) {
    super({
      rowCount: locateMsgId ? Number.POSITIVE_INFINITY : Math.ceil((window.innerHeight - bars) / lowestRow),
      coveredPx: 0,
    });
    this.controller = new ScrollController(
      clock,
      (isAnimated) => this.area?.toNewest(isAnimated),
      chat.state,
      () => this.isLed,
    );
    this.controller.subscribe(() => chat.setFollowing(this.controller.state.isFollowing));
    chat.rest = () => this.rest();
    this.selection = new ChatSelection(
      () => chat.state.messages,
      () => this.visibleSpan(),
    );
  }

  attach(element: HTMLElement, rows: HTMLElement): () => void {
    const area = new MessageArea(element, rows);
    const { controller } = this;
    this.area = area;
    // It hears of scrolling and of new heights first, so that the controller sees the list where it stays.
    const place = new PlaceKeeper({
      scroller: element,
      content: rows,
      rows: rows.children,
      isReversed: true,
      isReading: () => !controller.state.isFollowing || controller.isHeld,
    });
    this.place = place;
    let isHeld = false;
    let hasDragged = false;
    const touch = (event: TouchEvent) => {
      isHeld = event.touches.length > 0;
      if (!isHeld) hasDragged = false;
      else area.stop();
      controller.touched(isHeld);
      // At its end a list doesn't scroll, however one pulls, and an older page may have failed to come.
      if (!isHeld) this.loadAround(area.measure());
    };
    const listeners: Record<string, (event: never) => void> = {
      scroll: () => {
        if (isHeld && !hasDragged) {
          hasDragged = true;
          this.onDrag();
        }
        const list = area.measure();
        controller.scrolled(list);
        this.loadAround(list);
        this.checkUnread(area);
        if (this.selection.isOn) this.selection.look();
      },
      touchstart: (event: TouchEvent) => {
        touch(event);
        // A row that goes meanwhile takes the end of the touch with it.
        for (const end of ['touchend', 'touchcancel'])
          event.target?.addEventListener(end, touch as EventListener, { passive: true, once: true });
      },
      touchend: touch,
      touchcancel: touch,
      pointerdown: () => {
        this.ledToMsgId = '';
      },
    };
    for (const [type, listener] of Object.entries(listeners))
      element.addEventListener(type, listener as EventListener, { passive: true });
    const turn = (event: WheelEvent) => {
      this.ledToMsgId = '';
      area.turn(event);
      this.loadAround(area.measure());
    };
    element.addEventListener('wheel', turn, { passive: false });
    const observer = new ResizeObserver(() => {
      const list = area.measure();
      controller.resized(list);
      this.loadAround(list);
    });
    observer.observe(element);
    observer.observe(rows);
    return () => {
      area.stop();
      place.stop();
      observer.disconnect();
      controller.dispose();
      this.area = this.place = undefined;
    };
  }

  /** The banner lies over the top of the list, whose oldest messages must still come into view. */
  makeWayFor(banner: HTMLElement): () => void {
    const observer = new ResizeObserver(() => this.update({ coveredPx: banner.offsetHeight }));
    observer.observe(banner);
    return () => observer.disconnect();
  }

  /** The list has changed on the page. */
  changed(): void {
    const { area } = this;
    this.place?.keep();
    if (area && this.controller.changed(this.chat.state, area.measure())) {
      // The user is at the newest message now, also one who wrote while another was looked for.
      this.awaitedMsgId = this.ledToMsgId = '';
      area.greetNewest();
    }
    const { hasNewer } = this.chat.state;
    const isCut = hasNewer && !this.hadNewer;
    this.hadNewer = hasNewer;
    // The service's newest page took away what the device knew by itself alone: the message, or those behind it.
    if (isCut && this.ledToMsgId) void this.show(this.ledToMsgId, 0);
    this.showAwaited();
  }

  async showMoreRows(): Promise<void> {
    await this.rest();
    const rowCount = this.state.rowCount + rowsAtOnce;
    this.update({
      rowCount: rowCount < this.chat.state.messages.length ? rowCount : Number.POSITIVE_INFINITY,
    });
  }

  goToNewest(): void {
    this.awaitedMsgId = this.ledToMsgId = '';
    this.chat.showNewest();
    this.controller.goToNewest();
  }

  /** Brings a message into view from wherever it is, and lets it light up. */
  async show(msgId: string, ms = glideMs): Promise<void> {
    if (this.showRow(msgId, ms)) return;
    this.ledToMsgId = '';
    this.awaitedMsgId = msgId;
    this.controller.leave();
    this.update({ rowCount: Number.POSITIVE_INFINITY });
    const isFound = await this.chat.locate(msgId);
    if (this.awaitedMsgId === msgId) {
      if (isFound) this.showAwaited();
      else this.awaitedMsgId = '';
    } else if (isFound && !this.awaitedMsgId && !this.ledToMsgId) {
      // The newest message was asked for meanwhile, and now the list lies elsewhere.
      this.goToNewest();
    }
  }

  async showFirstUnread(): Promise<void> {
    const message = await this.chat.findFirstUnread();
    this.controller.offerUnread(0);
    this.controller.leave();
    if (message) await this.show(message.msgId);
  }

  /** For a message that is in the list. False when it isn't. */
  showRow(msgId: string, ms = glideMs, isFlashing = true): boolean {
    const row = this.area?.rowOf(msgId);
    if (!row) return false;
    this.ledToMsgId = msgId;
    this.controller.leave();
    this.area?.showRow(row, ms);
    const light = { background: 'var(--vemo-chat-flash)' };
    if (isFlashing) row.animate([light, light, { background: 'transparent' }], ms + flashMs);
    return true;
  }

  /** Done in a frame in which the list stands still: a busy page hears of a glide late, but not later than that. */
  private async rest(): Promise<void> {
    do await new Promise(requestAnimationFrame);
    while (!this.controller.isAtRest);
  }

  private showAwaited(): void {
    if (this.awaitedMsgId && this.showRow(this.awaitedMsgId, 0)) this.awaitedMsgId = '';
  }

  /** Until the list stands still there, and as long as the service may know newer messages than the device. */
  private get isLed(): boolean {
    const isThere = this.controller.isAtRest && this.chat.isJoined;
    return this.awaitedMsgId !== '' || (this.ledToMsgId !== '' && !isThere);
  }

  /** The way up to the unread messages ends where the first of them has come into view. */
  private checkUnread({ element, rows }: MessageArea): void {
    const { controller, chat } = this;
    const { unread } = controller.state;
    if (unread === 0 || chat.state.hasNewer) return;
    const { arrivedFromMe, arrivedFromOthers } = chat.state;
    const first = rows.children[rows.children.length - unread - arrivedFromMe - arrivedFromOthers];
    if (
      first &&
      first.getBoundingClientRect().bottom > element.getBoundingClientRect().top + this.state.coveredPx
    )
      controller.offerUnread(0);
  }

  /** The page holds the newest of the list, at first not all of it. */
  private visibleSpan(): RowSpan | undefined {
    const visible = this.area?.visibleRows(this.state.coveredPx);
    if (!visible || !this.area) return undefined;
    const missing = this.chat.state.messages.length - this.area.rows.children.length;
    return { first: visible.first + missing, last: visible.last + missing };
  }

  private loadAround({ gap, extent, viewport }: ListMeasure): void {
    const { chat } = this;
    if (this.state.rowCount < chat.state.messages.length) return;
    if (chat.state.hasMore && extent - gap < viewport) void chat.loadMore();
    if (chat.state.hasNewer && gap < viewport) void chat.loadNewer();
  }
}
