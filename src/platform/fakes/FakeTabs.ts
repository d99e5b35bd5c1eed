import type { Tabs } from '../Tabs';

/** One tab of a browser. Others are opened beside it, and the oldest that is awake is the owner. */
export class FakeTabs implements Tabs {
  private readonly turns: (() => void)[] = [];
  private readonly listeners: ((news: unknown) => void)[] = [];
  isBusy = () => false;
  /** In the background, where nothing of it runs. */
  isAsleep = false;

  constructor(private readonly all: FakeTabs[] = []) {
    all.push(this);
  }

  get isOwner(): boolean {
    return this.all[0] === this;
  }

  onTurn(turn: () => void): void {
    this.turns.push(turn);
  }

  onNews(hear: (news: unknown) => void): void {
    this.listeners.push(hear);
  }

  openAnother(): FakeTabs {
    return new FakeTabs(this.all);
  }

  close(): void {
    const [owner] = this.all;
    this.all.splice(this.all.indexOf(this), 1);
    if (owner === this) this.all[0]?.turn();
  }

  tell(news: unknown): void {
    const copy = structuredClone(news);
    for (const tab of this.all)
      if (tab !== this && !tab.isAsleep)
        queueMicrotask(() => {
          for (const hear of tab.listeners) hear(copy);
        });
  }

  callOwner(): void {
    if (this.all[0]?.isAsleep) this.takeOver();
  }

  takeOver(): void {
    const [owner] = this.all;
    this.all.splice(this.all.indexOf(this), 1);
    this.all.unshift(this);
    owner?.turn();
    this.turn();
  }

  private turn(): void {
    for (const run of this.turns) run();
  }
}
