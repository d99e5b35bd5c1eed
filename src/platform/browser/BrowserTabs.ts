import type { Tabs } from '../Tabs';
import { pageEnd } from './pageEnd';

const patienceMs = 3000;
const [question, stays, leaves] = ['owner?', 'stays', 'leaves'];

/**
 * The owner holds a lock of the browser, which goes to the next tab when it closes. Where there are no locks, or they
 * are refused, every tab is by itself and owns what it does.
 */
export class BrowserTabs implements Tabs {
  isOwner: boolean;
  isBusy = () => false;
  private readonly turns: (() => void)[] = [];
  private readonly listeners: ((news: unknown) => void)[] = [];
  private readonly locks = globalThis.navigator?.locks as LockManager | undefined;
  private channel: BroadcastChannel | undefined;
  /** Runs while the owner hasn't answered. */
  private patience = 0;

  constructor(private readonly name: string) {
    this.isOwner = !this.locks;
    pageEnd.addEventListener('abort', () => this.leaveOthers(false));
    if (!this.locks) return;
    this.channel = new BroadcastChannel(name);
    this.channel.onmessage = ({ data }) => {
      if (data === question) {
        if (this.isOwner) this.tell(document.hidden && !this.isBusy() ? leaves : stays);
      } else if (data !== stays && data !== leaves) {
        for (const hear of this.listeners) hear(data);
      } else if (this.patience) {
        this.stopWaiting();
        if (data === leaves) this.takeOver();
      }
    };
    this.queue();
  }

  onTurn(turn: () => void): void {
    this.turns.push(turn);
  }

  onNews(hear: (news: unknown) => void): void {
    this.listeners.push(hear);
  }

  tell(news: unknown): void {
    this.channel?.postMessage(news);
  }

  callOwner(): void {
    // Nobody waits in front of a tab that can't be seen.
    if (this.patience || document.hidden) return;
    this.patience = window.setTimeout(() => this.takeOver(), patienceMs);
    this.tell(question);
  }

  takeOver(): void {
    if (!this.isOwner && this.channel) this.queue({ steal: true });
  }

  private stopWaiting(): void {
    clearTimeout(this.patience);
    this.patience = 0;
  }

  private turn(isOwner: boolean): void {
    this.stopWaiting();
    this.isOwner = isOwner;
    for (const run of this.turns) run();
  }

  private leaveOthers(isOwner: boolean): void {
    this.channel?.close();
    this.channel = undefined;
    this.turn(isOwner);
  }

  private queue(options: LockOptions = {}): void {
    let wasOwner = false;
    this.locks
      ?.request(this.name, options, () => {
        if (pageEnd.aborted) return;
        wasOwner = true;
        this.turn(true);
        return new Promise((release) => pageEnd.addEventListener('abort', release));
      })
      .catch(() => {
        // Asking again after a refusal would never end: WebKit refuses at once all that a leaving page asks for.
        if (!wasOwner || pageEnd.aborted) return this.leaveOthers(!pageEnd.aborted);
        // Another tab has taken over.
        this.turn(false);
        this.queue();
      });
  }
}
