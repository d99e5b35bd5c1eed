/*
 * Holds a viewport state that starts as a 390 by 844 screen without an open keyboard and is
 * altered through `change`.
 */
import { Store } from '@/base';
import type { Viewport, ViewportState } from '../Viewport';

export class FakeViewport extends Store<ViewportState> implements Viewport {
  constructor() {
    super({ width: 390, height: 844, keyboardHeight: 0, hasScreenKeyboard: true });
  }

  change(change: Partial<ViewportState>): void {
    this.update(change);
  }
}
