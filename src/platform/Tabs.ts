/** The tabs of one browser that show the app. One of them owns what only one may do. */
export interface Tabs {
  readonly isOwner: boolean;
  /** Called whenever `isOwner` has changed. */
  onTurn: () => void;
  /** Called with what another tab told. */
  onNews: (news: unknown) => void;
  /** Tells all other tabs. */
  tell(news: unknown): void;
  /** To be called when there is work for the owner. One that sleeps in the background loses its place to this tab. */
  callOwner(): void;
  takeOver(): void;
}
