import { compareText, Store } from '@/base';
import { buildCatalog, type ForwardTarget, recentChats, type TargetCatalog } from './ForwardTarget';

interface TargetPickState {
  /** Trimmed and in lower case. */
  query: string;
  /** The keys in the order of choosing. */
  chosen: readonly string[];
}

/** Which chats the user chooses, out of those that there were when the choice began. */
export class TargetPick extends Store<TargetPickState> {
  constructor(
    readonly catalog: TargetCatalog,
    /** Offered until the user searches. */
    private readonly offered: readonly ForwardTarget[],
    start: TargetPickState = { query: '', chosen: [] },
  ) {
    super(start);
  }

  static of(excludeConversationId?: string): TargetPick {
    return new TargetPick(buildCatalog(excludeConversationId), recentChats(excludeConversationId));
  }

  /** The same choice among everybody, which may be thrown away. */
  widen(): TargetPick {
    return new TargetPick(this.catalog, this.byTitle, this.state);
  }

  get listed(): readonly ForwardTarget[] {
    const { query } = this.state;
    return query ? this.byTitle.filter(({ title }) => title.toLowerCase().includes(query)) : this.offered;
  }

  get chosenTargets(): ForwardTarget[] {
    return this.state.chosen.flatMap((key) => this.catalog.get(key) ?? []);
  }

  search(text: string): void {
    this.update({ query: text.trim().toLowerCase() });
  }

  toggle(key: string): void {
    const { chosen } = this.state;
    this.choose(chosen.includes(key) ? chosen.filter((other) => other !== key) : [...chosen, key]);
  }

  choose(chosen: readonly string[]): void {
    this.update({ chosen });
  }

  private get byTitle(): ForwardTarget[] {
    return [...this.catalog.values()].sort((a, b) => compareText(a.title, b.title));
  }
}
