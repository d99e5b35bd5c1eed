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
    if (query === this.query) return;
    this.query = '';
    this.showNothing();
  }

  async search(query: string): Promise<void> {
    this.changeTo(query);
    this.query = query;
    if (!query) return this.showNothing();
    await this.show(
      () => this.parts.api.searchUsers(query),
      (message) => this.say(message),
    );
  }

  protected reload(): Promise<void> {
    return this.search(this.query);
  }
}
