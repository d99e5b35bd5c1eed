/** The tabs of one browser that show the app. One of them owns what only one may do. */
export interface Tabs {
  readonly isOwner: boolean;
  /** Runs `turn` whenever `isOwner` has changed. */
  onTurn(turn: () => void): void;
  /** Runs `hear` with whatever another tab tells, to whomever there. */
  onNews(hear: (news: unknown) => void): void;
  /** The owner says whether it would lose work to another. */
  isBusy: () => boolean;
  /** Tells all other tabs. */
  tell(news: unknown): void;
  /**
   * To be called when there is work for the owner. Browsers hardly let a tab in the background run, so one that isn't
   * busy there gives its place to this tab, and one that sleeps loses it.
   */
  callOwner(): void;
  takeOver(): void;
}
