import { errorText, PageState } from '@/base';
import type { VipStore } from '@/membership';
import type { nav } from '@/nav';
import type { ImApiService } from '@/service';
import { type chatOpen, type FriendList, type SessionController, sessionEpoch } from '@/session';

interface Parts {
  nav: Pick<typeof nav, 'open'>;
  api: Pick<ImApiService, 'createGroup'>;
  friends: Pick<FriendList, 'state'>;
  session: Pick<SessionController, 'refreshHome'>;
  chats: Pick<typeof chatOpen, 'openGroup'>;
  membership: Pick<VipStore, 'state'>;
  toast(message: string): void;
}

/** Lets the user choose friends, and opens a new group with them. */
export class GroupCreation extends PageState<{ isCreating: boolean }> {
  constructor(
    /** Kept after a refusal, so that one who can't come is all there is to take out. */
    private chosenIds: readonly number[],
    private readonly parts: Parts,
  ) {
    super({ isCreating: false });
  }

  async create(): Promise<void> {
    if (this.state.isCreating) return;
    const { nav, api, friends, session, chats, membership, toast } = this.parts;
    const epoch = sessionEpoch();
    const memberIds = await nav.open('contact-picker', {
      title: '选择联系人',
      friends: friends.state.friends.filter(({ status }) => status !== 'black'),
      // The user is one of them.
      maxSelect: membership.state.mostMembers - 1,
      chosenIds: this.chosenIds,
    });
    if (!memberIds || !this.isShown || epoch !== sessionEpoch()) return;
    this.chosenIds = memberIds;
    this.update({ isCreating: true });
    try {
      // The service names it after its members.
      const { groupId, name } = await api.createGroup('', memberIds);
      void session.refreshHome();
      if (this.isShown) await chats.openGroup(groupId, name, { replace: true });
    } catch (error) {
      if (this.isShown) toast(errorText(error));
    } finally {
      this.update({ isCreating: false });
    }
  }
}
