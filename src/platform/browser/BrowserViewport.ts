import type { Viewport, ViewportState } from '../Viewport';

/** What the browser's own bars may take without being a keyboard. */
const barHeight = 100;

export class BrowserViewport implements Viewport {
  private last: Readonly<ViewportState> = { width: 0, height: 0, keyboardHeight: 0 };

  get state(): Readonly<ViewportState> {
    const now = measure();
    const { last } = this;
    const isSame =
      now.width === last.width && now.height === last.height && now.keyboardHeight === last.keyboardHeight;
    if (!isSame) this.last = now;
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
  const { innerWidth, innerHeight, visualViewport } = window;
  // A page that is zoomed in shows less of itself without being covered.
  const height = visualViewport ? Math.round(visualViewport.height * visualViewport.scale) : innerHeight;
  const covered = innerHeight - height;
  const keyboardHeight = covered > barHeight ? covered : 0;
  return { width: innerWidth, height: innerHeight - keyboardHeight, keyboardHeight };
}
