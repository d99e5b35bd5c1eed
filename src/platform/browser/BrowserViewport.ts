import { isShallowEqual } from '@/base';
import type { Viewport, ViewportState } from '../Viewport';
import { coveredHeight } from './followVisibleArea';

export class BrowserViewport implements Viewport {
  private last: Readonly<ViewportState> = {
    width: 0,
    height: 0,
    keyboardHeight: 0,
    hasScreenKeyboard: false,
  };

  get state(): Readonly<ViewportState> {
    const now = measure();
    const { last } = this;
    if (!isShallowEqual(now, last)) this.last = now;
    return this.last;
  }

  subscribe(listener: () => void): () => void {
    const sources = [window, window.visualViewport].filter((source) => source !== null);
    for (const source of sources) source.addEventListener('resize', listener);
    return () => {
      for (const source of sources) source.removeEventListener('resize', listener);
    };
  }
}

function measure(): ViewportState {
  const { clientHeight } = document.documentElement;
  const keyboardHeight = coveredHeight();
  return {
    width: innerWidth,
    height: clientHeight - keyboardHeight,
    keyboardHeight,
    hasScreenKeyboard: keyboardHeight > 0 || matchMedia('(pointer: coarse)').matches,
  };
}
