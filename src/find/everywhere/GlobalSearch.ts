import { errorText, isMap, type JsonMap, listOf, longToastMs, PageState, type Toast } from '@/base';
import type { ImApiService } from '@/service';

export interface Findings {
  keyword: string;
  friends: readonly JsonMap[];
  groups: readonly JsonMap[];
  messages: readonly JsonMap[];
}

interface GlobalSearchState {
  loading: boolean;
  /** None before the first answer, and after a search for nothing. */
  findings: Findings | null;
}

/** Searches the friends, groups and messages of the user at once. */
export class GlobalSearch extends PageState<GlobalSearchState> {
  private turn = 0;

  constructor(
    private readonly api: Pick<ImApiService, 'globalSearch'>,
    private readonly toast: Toast,
  ) {
    super({ loading: false, findings: null });
  }

  async search(text: string): Promise<void> {
    const turn = ++this.turn;
    const keyword = text.trim();
    if (!keyword) return this.update({ loading: false, findings: null });
    this.update({ loading: true });
    try {
      const { friends, groups, messages } = await this.api.globalSearch(keyword);
      const findings = {
        keyword,
        friends: listOf(friends).filter(isMap),
        groups: listOf(groups).filter(isMap),
        messages: listOf(messages).filter(isMap),
      };
      if (turn === this.turn) this.update({ loading: false, findings });
    } catch (error) {
      if (turn !== this.turn) return;
      this.update({ loading: false, findings: null });
      if (this.isShown) this.toast(errorText(error), longToastMs);
    }
  }

  /** Whoever empties the field no longer waits for an answer. What was found stays. */
  stop(): void {
    this.turn++;
    this.update({ loading: false });
  }
}
