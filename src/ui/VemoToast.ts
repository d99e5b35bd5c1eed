import type { ReactNode } from 'react';
import { type Clock, longToastMs, Store, systemClock, toastMs } from '@/base';
import { textOfSnack } from './textOfSnack';

interface SnackAction {
  label: string;
  onPress: () => void;
}

interface Shown {
  content: ReactNode;
  /** A toast is only text and takes no touches; a snack bar may hold anything. */
  isToast: boolean;
  action?: SnackAction;
}

export class ToastStore extends Store<{ shown: Shown | null }> {
  private cancelHiding: (() => void) | null = null;

  constructor(private readonly clock: Clock) {
    super({ shown: null });
  }

  /** Replaces the toast on screen. A blank message shows nothing and leaves it in place. */
  show(message: string, durationMs = toastMs): void {
    const content = message.trim();
    if (content) this.put({ content, isToast: true }, durationMs);
  }

  /**
   * Shows content that has a text as a toast of that text, without its action. Other content becomes a snack bar,
   * which stays as long as its action hasn't been pressed.
   */
  showSnackBar(
    content: ReactNode,
    { durationMs = longToastMs, action }: { durationMs?: number; action?: SnackAction } = {},
  ) {
    const text = textOfSnack(content);
    if (text) this.show(text, durationMs);
    else this.put({ content, action, isToast: false }, action ? null : durationMs);
  }

  hide(): void {
    this.cancelHiding?.();
    this.cancelHiding = null;
    this.update({ shown: null });
  }

  private put(shown: Shown, durationMs: number | null): void {
    this.cancelHiding?.();
    this.update({ shown });
    this.cancelHiding = durationMs === null ? null : this.clock.after(durationMs, () => this.hide());
  }
}

export const VemoToast = new ToastStore(systemClock);

export const VemoSnack = { show: (message: string): void => VemoToast.show(message) };
