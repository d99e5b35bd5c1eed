import { type Clock, Store } from '@/base';

/** The list as it lies on the screen, in CSS pixels. */
export interface ListMeasure {
  /** From the newest end of the list down to the lower edge of its area. */
  gap: number;
  /** The largest gap that the list can take: 0 while all of it fits. */
  extent: number;
  /** The height of the area. */
  viewport: number;
}

interface Arrivals {
  readonly messages: readonly unknown[];
  readonly arrivedFromOthers: number;
  readonly arrivedFromMe: number;
  /** The list ends before the newest message. */
  readonly hasNewer: boolean;
}

interface ScrollState {
  /** The list stays at the newest message, whatever arrives. */
  isFollowing: boolean;
  /** Messages of others that arrived while the list was away. */
  newCount: number;
  /** What is offered at the lower end of the list. */
  pill: 'new' | 'bottom' | null;
  /** Messages that were unread when the chat opened, offered at the upper end; 0 for none. */
  unread: number;
}

/** Brings the newest message to the lower edge. */
type ToNewest = (isAnimated: boolean) => void;

const follows = 64;
const near = 120;
/** A list that stands closer than this to the newest message goes the rest of the way. */
export const snaps = 72;
const longestGlide = 480;
const rowHeight = 72;
const shareOfScreen = 0.92;
const restMs = 100;

/**
 * Decides when the list of messages follows the newest one, and which ways back it offers. It knows no page: the list
 * is told to it in numbers.
 */
export class ScrollController extends Store<ScrollState> {
  /** The list hasn't moved for a moment, as far as its page has heard. */
  isAtRest = true;
  private list: ListMeasure = { gap: 0, extent: 0, viewport: 0 };
  private isTouching = false;
  /** So much of the gap has come under the finger. The rules ask for what the finger has scrolled. */
  private cameUnderPx = 0;
  /** A message has come behind the lower edge, and nothing has told of it yet. */
  private hasHidden = false;
  private cancelRest = () => {};

  constructor(
    private readonly clock: Clock,
    private readonly toNewest: ToNewest,
    private seen: Arrivals,
    /** The user was led to where the list lies, and isn't to be taken from there by new messages. */
    private readonly isLed: () => boolean,
  ) {
    super({ isFollowing: !seen.hasNewer, newCount: 0, pill: null, unread: 0 });
  }

  dispose(): void {
    this.cancelRest();
    this.isAtRest = true;
  }

  /** Also for the list's own movements. */
  scrolled(list: ListMeasure): void {
    this.take(list);
    this.awaitRest();
  }

  /** The area or what is in it has another height. */
  resized(list: ListMeasure): void {
    const isLower = this.list.viewport - list.viewport > 8;
    this.noteGrowth(list);
    this.take(list);
    if (isLower && list.gap > 0 && this.state.isFollowing && !this.isTouching) this.toNewest(false);
  }

  touched(isTouching: boolean): void {
    this.isTouching = isTouching;
    this.awaitRest();
  }

  /** A finger has begun to scroll up: nothing may move the list under it. */
  get isHeld(): boolean {
    return this.isTouching && this.list.gap > 0.5;
  }

  /** Other messages are laid out, and `list` is how they lie. True when the list goes along to a new one. */
  changed(arrivals: Arrivals, list: ListMeasure): boolean {
    const { seen } = this;
    const wasNear = this.scrolledPx < near && !seen.hasNewer;
    const fromOthers = Math.max(0, arrivals.arrivedFromOthers - seen.arrivedFromOthers);
    const isMine = arrivals.arrivedFromMe > seen.arrivedFromMe;
    this.seen = arrivals;
    if (!arrivals.hasNewer && (isMine || (fromOthers > 0 && wasNear && !this.isHeld && !this.isLed()))) {
      this.follow();
      this.toNewest(false);
      return true;
    }
    this.hasHidden ||= arrivals.messages.length > seen.messages.length && list.gap > this.list.gap;
    this.noteGrowth(list);
    this.update({ newCount: this.state.newCount + fromOthers });
    this.take(list);
    return false;
  }

  /** The user asks for the newest message. */
  goToNewest(): void {
    const { gap } = this.list;
    this.follow();
    this.toNewest(gap > 0.5 && gap <= longestGlide);
  }

  /** The user is led to another message. */
  leave(): void {
    this.update({ isFollowing: false });
    this.awaitRest();
  }

  /** Offers a way up to the messages that were unread at opening, unless they are all in sight anyway. */
  offerUnread(count: number): void {
    const { viewport } = this.list;
    const isLong = viewport > 1 ? count * rowHeight >= shareOfScreen * viewport : count >= 8;
    this.update({ unread: isLong ? count : 0 });
  }

  /** How far the user has scrolled. */
  private get scrolledPx(): number {
    return this.list.gap - this.cameUnderPx;
  }

  /** The page keeps the list in place under a finger, so whatever comes below it adds to the gap. */
  private noteGrowth({ gap }: ListMeasure): void {
    if (this.isTouching && this.scrolledPx <= near) this.cameUnderPx += gap - this.list.gap;
  }

  private follow(): void {
    this.cameUnderPx = 0;
    this.hasHidden = false;
    this.update({ isFollowing: true, newCount: 0, pill: null });
  }

  private take(list: ListMeasure): void {
    this.list = list;
    const { gap, viewport } = list;
    // Who scrolls into what has come reads it, and is away from what lies behind.
    if (this.cameUnderPx < 0 || this.cameUnderPx > gap) this.cameUnderPx = 0;
    if (gap <= 0.5) this.hasHidden = false;
    const { scrolledPx } = this;
    const leaves = this.isTouching ? 80 : 100;
    if (this.seen.hasNewer || scrolledPx > leaves) this.update({ isFollowing: false });
    else if (scrolledPx <= follows && !this.isLed()) this.update({ isFollowing: true });

    // Until the list has come to rest it may still go to the hidden message by itself.
    const isHidden = this.hasHidden && this.isAtRest && !this.isTouching;
    if (scrolledPx <= near && !this.seen.hasNewer && !isHidden)
      return this.update({ newCount: this.hasHidden ? this.state.newCount : 0, pill: null });
    const { newCount } = this.state;
    const screen = shareOfScreen * viewport;
    const isFar = viewport > 1 ? gap >= screen || newCount * rowHeight >= screen : newCount >= 10;
    this.update({ pill: newCount > 0 && isFar ? 'new' : 'bottom' });
  }

  private awaitRest(): void {
    this.cancelRest();
    this.isAtRest = false;
    this.cancelRest = this.clock.after(restMs, () => {
      this.isAtRest = true;
      if (!this.isTouching) this.settle();
    });
  }

  /** The list stands still, and nobody holds it: it goes to the newest message if it was near before that came. */
  private settle(): void {
    const { scrolledPx, hasHidden } = this;
    const isLed = this.isLed();
    const isNear = hasHidden ? scrolledPx <= near : this.state.isFollowing && scrolledPx < snaps;
    if (this.list.gap > 0.5 && isNear && !this.seen.hasNewer && !isLed)
      return hasHidden ? this.goToNewest() : this.toNewest(false);
    this.cameUnderPx = 0;
    this.hasHidden &&= isLed;
    this.take(this.list);
  }
}
