import { type Clock, Store } from '@/base';
import type { Viewport } from '@/platform';
import type { ChatLocalPrefs } from '@/session';

/** What is lower is a bar of the browser, or the strip of a hardware or floating keyboard. */
const minKeyboardPx = 80;
const defaultSheetPx = 280;
const holdMs = 420;
/** More than a keyboard takes to slide out, even on a phone that is busy. */
const leavingMs = 1500;

interface BottomState {
  /** What the page itself must leave free below the input bar. */
  height: number;
  /** The height of an open sheet. It may lie partly behind a keyboard that is on its way out. */
  sheetHeight: number;
  hasKeyboard: boolean;
}

/**
 * The room below the input bar. Keyboard and sheet trade places there without the bar moving by a pixel: a keyboard
 * makes the page shorter, and a sheet takes as much of it.
 */
export class BottomSpace extends Store<BottomState> {
  private openHeight: number | undefined;
  private holdHeight = 0;
  private cancelHold = () => {};
  private cancelLeaving = () => {};
  private isTyping = false;
  private pageWidth = 0;
  /** Of the page when no keyboard takes anything of it. */
  private fullHeight = 0;
  private readonly unsubscribe: () => void;

  constructor(
    private readonly clock: Clock,
    private readonly viewport: Viewport,
    private readonly prefs: ChatLocalPrefs,
  ) {
    super({ height: 0, sheetHeight: 0, hasKeyboard: false });
    this.measure();
    this.unsubscribe = viewport.subscribe(() => this.measure());
  }

  dispose(): void {
    this.unsubscribe();
    this.cancelHold();
    this.cancelLeaving();
  }

  /** While the field has the focus, whatever makes the page shorter is the keyboard. */
  setTyping(isTyping: boolean): void {
    this.isTyping = isTyping;
    this.cancelLeaving();
    if (isTyping) return;
    // A page that is still short by then has a smaller window, not a keyboard.
    this.cancelLeaving = this.clock.after(leavingMs, () => {
      this.fullHeight = 0;
      this.measure();
    });
  }

  /** A sheet that follows another one keeps its height. Call it before the keyboard is sent away. */
  openSheet(): void {
    this.release();
    this.openHeight ??= this.keyboardHeight > minKeyboardPx ? this.keyboardHeight : this.usualHeight;
    this.measure();
  }

  closeSheet(): void {
    this.openHeight = undefined;
    this.measure();
  }

  /** Closes the sheet but keeps its room for the keyboard that is about to come. */
  makeWayForKeyboard(): void {
    if (this.hasScreenKeyboard) this.hold(this.openHeight ?? this.prefs.state.keyboardHeight);
    this.closeSheet();
  }

  /** Keeps the keyboard's room while something that lies over the page has the focus. */
  holdWhileCovered(): void {
    if (this.keyboardHeight <= minKeyboardPx) return;
    this.release();
    this.holdHeight = this.keyboardHeight;
  }

  /** Lets the keyboard come back into the room that `holdWhileCovered` kept. */
  uncover(): void {
    if (this.holdHeight > 0) this.hold(this.holdHeight);
  }

  release(): void {
    this.cancelHold();
    this.holdHeight = 0;
    this.measure();
  }

  private hold(height: number): void {
    this.cancelHold();
    this.holdHeight = height;
    this.cancelHold = this.clock.after(holdMs, () => this.release());
  }

  get hasScreenKeyboard(): boolean {
    return this.viewport.state.hasScreenKeyboard;
  }

  private get usualHeight(): number {
    return (this.hasScreenKeyboard && this.prefs.state.keyboardHeight) || defaultSheetPx;
  }

  private get keyboardHeight(): number {
    const { height } = this.viewport.state;
    return this.fullHeight - height;
  }

  private measure(): void {
    const { width, height } = this.viewport.state;
    const isOtherPage = !this.hasScreenKeyboard || width !== this.pageWidth || height > this.fullHeight;
    // A page with an open sheet may still be short of a keyboard that is leaving.
    const isAtRest = !this.isTyping && this.openHeight === undefined && this.holdHeight === 0;
    if (isOtherPage || isAtRest || this.fullHeight - height <= minKeyboardPx) {
      this.pageWidth = width;
      this.fullHeight = height;
    }
    const keyboard = this.keyboardHeight;
    const hasKeyboard = keyboard > minKeyboardPx;
    if (hasKeyboard && this.isTyping) {
      void this.prefs.setKeyboardHeight(keyboard);
      this.cancelHold();
      this.holdHeight = 0;
    }
    const sheetHeight = Math.min(this.openHeight ?? 0, Math.round(this.fullHeight * 0.6));
    this.update({
      height: Math.max(0, Math.max(keyboard, sheetHeight, this.holdHeight) - keyboard),
      sheetHeight,
      hasKeyboard,
    });
  }
}
