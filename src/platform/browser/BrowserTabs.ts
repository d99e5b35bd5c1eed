import type { Tabs } from '../Tabs';

const patienceMs = 3000;
const question = 'awake?';
const answer = 'awake';

/**
 * The owner holds a lock of the browser, which goes to the next tab when it closes. Where there are no locks, every tab
 * is by itself and owns what it does.
 */
export class BrowserTabs implements Tabs {
  isOwner: boolean;
  onTurn = () => {};
  onNews = (_news: unknown) => {};
  private readonly locks = globalThis.navigator?.locks as LockManager | undefined;
  private readonly channel: BroadcastChannel | undefined;
  private patience: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly name: string) {
    this.isOwner = !this.locks;
    if (!this.locks) return;
    this.channel = new BroadcastChannel(name);
    this.channel.onmessage = ({ data }) => {
      if (data === question) {
        if (this.isOwner) this.tell(answer);
      } else if (data === answer) clearTimeout(this.patience);
      else this.onNews(data);
    };
    this.queue();
  }

  tell(news: unknown): void {
    this.channel?.postMessage(news);
  }

  callOwner(): void {
    clearTimeout(this.patience);
    this.patience = setTimeout(() => this.takeOver(), patienceMs);
    this.tell(question);
  }

  takeOver(): void {
    if (!this.isOwner) this.queue({ steal: true });
  }

  private queue(options: LockOptions = {}): void {
    const turn = (isOwner: boolean) => {
      clearTimeout(this.patience);
      this.isOwner = isOwner;
      this.onTurn();
    };
    this.locks
      ?.request(this.name, options, () => {
        turn(true);
        return new Promise(() => {});
      })
      .catch(() => {
        // Another tab has taken over.
        turn(false);
        this.queue();
      });
  }
}
