/*
 * Sends a friend request with a greeting and reports how it went through a toast. `send` runs one
 * request at a time, guarded by `sending`. When the peer accepts at once, the friend list and the
 * home data are brought up to date before the page is told to finish.
 */
import { errorText, PageState } from '@/base';
import type { FriendUser, UserSession } from '@/service';
import {
  type FriendList,
  type PendingFriendApplyStore,
  type SessionController,
  sessionEpoch,
} from '@/session';

interface FriendVerifyParts {
  session: SessionController;
  friends: FriendList;
  pending: PendingFriendApplyStore;
  toast: (message: string) => void;
  /** The request went out, or wasn't needed. */
  finish: () => void;
}

const tips = {
  accepted: '已添加为好友，可以开始聊天了',
  sent: '好友申请已发送',
  waiting: '已发送申请，请等待对方验证',
};

/** Writes to somebody who is no friend, and asks them to become one. */
export class FriendVerify extends PageState<{ sending: boolean }> {
  constructor(
    private readonly peer: FriendUser,
    private readonly parts: FriendVerifyParts,
  ) {
    super({ sending: false });
  }

  async send(text: string): Promise<void> {
    if (this.state.sending) return;
    const { pending, toast, finish } = this.parts;
    this.update({ sending: true });
    try {
      const epoch = sessionEpoch();
      const message = text.trim() || '请求添加你为朋友';
      const outcome = await pending.ask(this.peer.id, message, { source: 'chat' });
      // Another session may have begun during the request, and the peer must not land in its
      // friend list. `finally` still clears `sending`.
      if (epoch !== sessionEpoch()) return;
      if (outcome === 'accepted') await this.befriend();
      if (!this.isShown) return;
      toast(tips[outcome]);
      finish();
    } catch (error) {
      if (this.isShown) toast(errorText(error));
    } finally {
      this.update({ sending: false });
    }
  }

  private async befriend(): Promise<void> {
    const { friends, session } = this.parts;
    // The friend is entered locally first, so the list has them before the slower refresh ends.
    friends.upsertLocalFriend(this.peer.copyWith({ relation: 'friend', status: 'normal' }));
    await session.refreshHome();
  }
}

export function greetingOf(session: UserSession | null): string {
  // `||` rather than `??` lets a blank nickname or username fall through to the next choice.
  return `我是${session?.nickname.trim() || session?.username.trim() || '朋友'}`;
}
