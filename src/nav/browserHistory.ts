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

  /** A framed page adds steps of its own to the tab's history, which only the newer interface passes over. */
  go(steps: number): void {
    const { currentEntry, entries } = globalThis.navigation ?? {};
    const target = currentEntry && entries!.call(navigation)[currentEntry.index + steps];
    if (!target) return history.go(steps);
    const { committed, finished } = navigation.traverseTo(target.key);
    for (const result of [committed, finished]) result?.catch(() => {});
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
