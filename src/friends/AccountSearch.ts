import type { ImApiService } from '@/service';
import { FoundPeople, type FoundPeopleParts } from './FoundPeople';

/** Finds users by their account ID or mobile number. */
export class AccountSearch extends FoundPeople {
  private query = '';

  constructor(private readonly parts: FoundPeopleParts & { api: Pick<ImApiService, 'searchUsers'> }) {
    super(parts, { message: '你好，加个好友', source: 'account' });
  }

  /** Who was found stands only under the words that found them, or a quick tap would ask somebody else. */
  changeTo(query: string): void {
    if (query) this.update({ isHidden: query !== this.query });
    else this.forget();
  }

  async search(query: string): Promise<void> {
    if (query !== this.query) this.forget();
    this.query = query;
    this.update({ isHidden: false });
    await this.reload();
  }

  protected async reload(): Promise<void> {
    const { query } = this;
    if (!query) return;
    await this.show(
      () => this.parts.api.searchUsers(query),
      (message) => {
        if (!this.state.isHidden) this.say(message);
      },
    );
  }

  private forget(): void {
    this.query = '';
    this.showNothing();
  }
}

type Found = Pick<AccountSearch['state'], 'people' | 'loading'>;

const nothing: Found = { people: null, loading: false };

/** What a page shows of a search. */
export const shownOf = (state: AccountSearch['state']): Found => (state.isHidden ? nothing : state);
