import { type Clock, Store, sleep } from '@/base';

interface VanishingState {
  /** Keys of what can't be seen while its sand flies. */
  hidden: ReadonlySet<string>;
  /** Keys of the spaces that are closing, with the heights they begin at. */
  closing: ReadonlyMap<string, number>;
}

/** Turns an element to sand. True when that was seen to its end. `onHide` is called once the sand has taken over. */
export type Shatter = (element: HTMLElement, onHide: () => void) => Promise<boolean>;

export const closingMs = 300;

/** Things that turn to sand when they are deleted. Their space then closes. */
export class Vanishings extends Store<VanishingState> {
  private readonly elements = new Map<string, HTMLElement>();

  constructor(
    private readonly clock: Clock,
    private readonly shatter: Shatter,
  ) {
    super({ hidden: new Set(), closing: new Map() });
  }

  /** Names an element for as long as it is on the page. For `ref`. */
  hold(key: string, element: HTMLElement): () => void {
    this.elements.set(key, element);
    return () => {
      if (this.elements.get(key) === element) this.elements.delete(key);
    };
  }

  /**
   * Sends the deletion while the sand flies. Done when both are and the space has closed; what can't be shown is
   * left out. Fails with the deletion, and what was to go is back.
   */
  async vanish(key: string, send: () => Promise<unknown>): Promise<void> {
    const element = this.elements.get(key);
    const height = element?.offsetHeight ?? 0;
    const sending = send();
    // Its failure is dealt with below, but may come before.
    sending.catch(() => {});
    const hasPlayed = element ? await this.shatter(element, () => this.hide(key, true)) : false;
    try {
      await sending;
    } catch (error) {
      this.hide(key, false);
      throw error;
    }
    if (hasPlayed && height > 1) {
      this.update({ closing: new Map(this.state.closing).set(key, height) });
      await sleep(this.clock, closingMs);
    }
  }

  /** The thing has left its list; another may come under its key. */
  forget(key: string): void {
    this.hide(key, false);
    const closing = new Map(this.state.closing);
    if (closing.delete(key)) this.update({ closing });
  }

  private hide(key: string, isHidden: boolean): void {
    if (this.state.hidden.has(key) === isHidden) return;
    const hidden = new Set(this.state.hidden);
    if (isHidden) hidden.add(key);
    else hidden.delete(key);
    this.update({ hidden });
  }
}
