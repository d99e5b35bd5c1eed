import type { Tabs } from '../Tabs';

/** One tab of a browser. Others are opened beside it, and the oldest that is awake is the owner. */
export class FakeTabs implements Tabs {
  onTurn = () => {};
  onNews = (_news: unknown) => {};
  isBusy = () => false;
  /** In the background, where nothing of it runs. */
  isAsleep = false;

  constructor(private readonly all: FakeTabs[] = []) {
    all.push(this);
  }

  get isOwner(): boolean {
    return this.all[0] === this;
  }

  openAnother(): FakeTabs {
    return new FakeTabs(this.all);
  }

  close(): void {
    const [owner] = this.all;
    this.all.splice(this.all.indexOf(this), 1);
    if (owner === this) this.all[0]?.onTurn();
  }

  tell(news: unknown): void {
    const copy = structuredClone(news);
    for (const tab of this.all) if (tab !== this && !tab.isAsleep) queueMicrotask(() => tab.onNews(copy));
  }

  callOwner(): void {
    if (this.all[0]?.isAsleep) this.takeOver();
  }

  takeOver(): void {
    const [owner] = this.all;
    this.all.splice(this.all.indexOf(this), 1);
    this.all.unshift(this);
    owner?.onTurn();
    this.onTurn();
  }
}
