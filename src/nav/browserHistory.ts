import type { HistoryPort } from './HistorySync';

/** The tab's own history. The address never changes. */
class BrowserHistory implements HistoryPort {
  depth = 0;

  constructor() {
    this.read();
  }

  push(depth: number): void {
    history.pushState({ depth }, '');
    this.depth = depth;
  }

  go(steps: number): void {
    history.go(steps);
  }

  onMove(listener: () => void): () => void {
    const onPopState = () => {
      this.read();
      listener();
    };
    addEventListener('popstate', onPopState);
    return () => removeEventListener('popstate', onPopState);
  }

  /** An entry made by others, such as a changed "#" in the address, belongs to the page that was shown. */
  private read(): void {
    const depth = history.state?.depth;
    if (Number.isSafeInteger(depth)) this.depth = depth;
    else history.replaceState({ depth: this.depth }, '');
  }
}

export const makeBrowserHistory = (): HistoryPort => new BrowserHistory();
