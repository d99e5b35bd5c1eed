import { Store } from '@/base';
import type { ParamsOf } from '@/nav';
import { groupByLetter, type LetterSection } from '@/peopleList';
import type { FriendUser } from '@/service';

export type ContactPickRules = ParamsOf<'contact-picker'>;

interface ContactPickState {
  query: string;
  /** The ids, in the order of choosing. */
  chosen: readonly number[];
  /** Who is listed, in the caller's order. */
  visible: readonly FriendUser[];
  sections: readonly LetterSection<FriendUser>[];
}

/** Who has been chosen of the people that a caller offers. */
export class ContactPick extends Store<ContactPickState> {
  constructor(
    readonly rules: ContactPickRules,
    private readonly toast: (message: string) => void,
  ) {
    const canChoose = new Set(rules.friends.map(({ id }) => id));
    const chosen = (rules.chosenIds ?? []).filter((id) => canChoose.has(id));
    super({ query: '', chosen, ...listed(rules, '') });
  }

  search(text: string): void {
    const query = text.trim();
    if (query !== this.state.query) this.update({ query, ...listed(this.rules, query) });
  }

  hasJoined(id: number): boolean {
    return this.rules.joinedIds?.has(id) ?? false;
  }

  toggle(id: number): void {
    const { chosen } = this.state;
    if (this.hasJoined(id)) return;
    if (chosen.includes(id)) this.update({ chosen: chosen.filter((other) => other !== id) });
    else if (chosen.length < this.rules.maxSelect) this.update({ chosen: [...chosen, id] });
    else this.tellLimit();
  }

  /** The listed people who can be chosen. */
  get selectable(): FriendUser[] {
    return this.state.visible.filter(({ id }) => !this.hasJoined(id));
  }

  get isAllChosen(): boolean {
    const chosen = new Set(this.state.chosen);
    const { selectable } = this;
    return selectable.length > 0 && selectable.every(({ id }) => chosen.has(id));
  }

  /** Whom the search hides keeps its mark. */
  toggleAll(): void {
    const listed = new Set(this.selectable.map(({ id }) => id));
    const { chosen } = this.state;
    if (this.isAllChosen) return this.update({ chosen: chosen.filter((id) => !listed.has(id)) });
    const all = [...new Set([...chosen, ...listed])];
    this.update({ chosen: all.slice(0, this.rules.maxSelect) });
    if (all.length > this.rules.maxSelect) this.tellLimit();
  }

  private tellLimit(): void {
    const { maxSelect } = this.rules;
    if (maxSelect > 1) this.toast(`最多选择 ${maxSelect} 人`);
  }
}

function listed({ friends, hiddenIds }: ContactPickRules, query: string) {
  const wanted = query.toLowerCase();
  const visible = friends.filter(
    ({ id, displayName, username, nickname }) =>
      !hiddenIds?.has(id) &&
      (!wanted || [displayName, username, nickname].some((name) => name.toLowerCase().includes(wanted))),
  );
  return { visible, sections: groupByLetter(visible, ({ displayName }) => displayName) };
}
