import { type Clock, Store } from '@/base';
import type { ChatStore } from './ChatStore';
import { MessageArea } from './MessageArea';
import { ScrollController } from './ScrollController';

const lowestRow = 52;
const rowsAtOnce = 20;
const flashMs = 1800;
const glideMs = 320;

interface Shown {
  /** How many of the newest messages are on the page: a screenful at first, all of them soon after. */
  rowCount: number;
}

/** Moves the messages of an open chat on the screen. */
export class ChatScroll extends Store<Shown> {
  readonly controller: ScrollController;
  private area: MessageArea | undefined;

  constructor(
    private readonly chat: ChatStore,
    clock: Clock,
    /** The user drags the messages. */
    private readonly onDrag: () => void,
    locateMsgId: string,
  ) {
    super({ rowCount: locateMsgId ? Number.POSITIVE_INFINITY : Math.ceil(window.innerHeight / lowestRow) });
    this.controller = new ScrollController(
      clock,
      (isAnimated) => this.area?.toNewest(isAnimated),
      chat.state,
    );
    this.controller.subscribe(() => chat.setFollowing(this.controller.state.isFollowing));
  }

  attach(element: HTMLElement, rows: HTMLElement): () => void {
    const area = new MessageArea(element, rows);
    const { controller } = this;
    this.area = area;
    let isHeld = false;
    let hasDragged = false;
    const touch = (event: TouchEvent) => {
      isHeld = event.touches.length > 0;
      if (!isHeld) hasDragged = false;
      else area.stop();
      controller.touched(isHeld);
    };
    const listeners: Record<string, (event: never) => void> = {
      scroll: () => {
        if (isHeld && !hasDragged) {
          hasDragged = true;
          this.onDrag();
        }
        controller.scrolled(area.measure());
        this.loadAround();
      },
      wheel: () => area.stop(),
      touchstart: touch,
      touchend: touch,
      touchcancel: touch,
    };
    for (const [type, listener] of Object.entries(listeners))
      element.addEventListener(type, listener as EventListener, { passive: true });
    const observer = new ResizeObserver(() => {
      controller.resized(area.measure());
      this.loadAround();
    });
    observer.observe(element);
    observer.observe(rows);
    return () => {
      area.stop();
      observer.disconnect();
      controller.dispose();
      this.area = undefined;
    };
  }

  /** Before the list changes. The returned function, called afterwards, has nothing moved for somebody who reads. */
  hold(): (() => void) | undefined {
    return this.controller.state.isFollowing ? undefined : this.area?.holdPlace();
  }

  /** The list has changed on the page. */
  changed(): void {
    if (this.area) this.controller.changed(this.chat.state, this.area.measure());
  }

  showMoreRows(): void {
    const rowCount = this.state.rowCount + rowsAtOnce;
    this.update({
      rowCount: rowCount < this.chat.state.messages.length ? rowCount : Number.POSITIVE_INFINITY,
    });
  }

  goToNewest(): void {
    this.chat.showNewest();
    this.controller.goToNewest();
  }

  /** Brings a message into view from wherever it is, and lets it light up. */
  async show(msgId: string): Promise<void> {
    if (this.showRow(msgId)) return;
    this.controller.leave();
    if (!(await this.chat.locate(msgId))) return;
    this.update({ rowCount: Number.POSITIVE_INFINITY });
    requestAnimationFrame(() => this.showRow(msgId, 0));
  }

  async showFirstUnread(): Promise<void> {
    const message = await this.chat.findFirstUnread();
    this.controller.leave();
    if (message) await this.show(message.msgId);
  }

  /** For a message that is in the list. False when it isn't. */
  showRow(msgId: string, ms = glideMs, isFlashing = true): boolean {
    const row = this.area?.rowOf(msgId);
    if (!row) return false;
    this.controller.leave();
    this.area?.showRow(row, ms);
    const light = { background: 'var(--vemo-chat-flash)' };
    if (isFlashing) row.animate([light, light, { background: 'transparent' }], ms + flashMs);
    return true;
  }

  private loadAround(): void {
    const { chat, area } = this;
    if (!area || this.state.rowCount < chat.state.messages.length) return;
    const { gap, extent, viewport } = area.measure();
    if (chat.state.hasMore && extent - gap < viewport) void chat.loadMore();
    if (chat.state.hasNewer && gap < viewport) void chat.loadNewer();
  }
}
