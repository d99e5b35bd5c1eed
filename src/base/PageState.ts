import { Store } from './Store';

export type Toast = (message: string, durationMs: number) => void;

/** The rules of one page. What ends after the page has gone says nothing any more. */
export abstract class PageState<State extends object> extends Store<State> {
  protected isShown = false;

  enter(): void {
    this.isShown = true;
  }

  leave(): void {
    this.isShown = false;
  }
}
