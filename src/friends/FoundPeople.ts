import { errorText, PageState } from '@/base';
import type { FriendUser } from '@/service';
import type { PendingFriendApplyStore } from '@/session';

interface FoundPeopleState {
  /** None until something was found out. */
  people: readonly FriendUser[] | null;
  loading: boolean;
  /** Stands in place of the people. */
  message: string;
  /** Other words than those that were searched for stand in the field. */
  isHidden?: boolean;
}

export interface FoundPeopleParts {
  pending: PendingFriendApplyStore;
  toast: (message: string) => void;
}

/** A list of users whom the user may ask to become friends. */
export abstract class FoundPeople extends PageState<FoundPeopleState> {
  private loads = 0;

  constructor(
    private readonly common: FoundPeopleParts,
    private readonly greeting: { message: string; source: string },
  ) {
    super({ people: null, loading: false, message: '' });
  }

  /** The row shows at once that the request waits. */
  async ask({ id, relation }: FriendUser): Promise<void> {
    if (relation === 'applying') return;
    const { pending } = this.common;
    const { message, source } = this.greeting;
    this.setRelation(id, 'applying');
    await pending.mark(id);
    try {
      const outcome = await pending.ask(id, message, { source });
      if (outcome === 'waiting') return this.say('已发送申请，请等待对方验证');
      this.say(outcome === 'accepted' ? '已添加为好友' : '已发送申请');
    } catch (error) {
      await pending.clear(id);
      this.setRelation(id, 'none');
      return this.say(errorText(error));
    }
    if (this.isShown) await this.reload();
  }

  /** Asks the service once more for what the list shows. */
  protected abstract reload(): Promise<void>;

  /** Shows what `find` gives, unless something else has been looked for since. */
  protected async show(
    find: () => Promise<readonly FriendUser[]>,
    fail: (message: string) => void,
  ): Promise<void> {
    const load = ++this.loads;
    const isNewest = () => load === this.loads;
    this.update({ loading: true, message: '' });
    try {
      const found = await find();
      await this.common.pending.ensureLoaded();
      if (isNewest()) this.update({ people: found });
    } catch (error) {
      if (isNewest()) fail(errorText(error));
    }
    if (isNewest()) this.update({ loading: false });
  }

  protected showNothing(): void {
    this.loads++;
    this.update({ people: null, loading: false, message: '' });
  }

  protected say(message: string): void {
    if (this.isShown) this.common.toast(message);
  }

  private setRelation(uid: number, relation: string): void {
    const people = this.state.people?.map((user) => (user.id === uid ? user.copyWith({ relation }) : user));
    if (people) this.update({ people });
  }
}
