import type { ChatIdentity } from './ChatIdentity';
import type { ChatParts } from './ChatParts';

/** The name and the picture that a chat goes by for this user. */
interface ChatFace {
  title: string;
  avatar: string;
}

/**
 * Follows the lists that tell a chat's face. Either may be behind the other, so what has changed last counts, and until
 * something changes the chat keeps the face that it was opened with.
 */
export class ListedFace {
  private readonly known: Partial<ChatFace>[];

  constructor(
    private readonly parts: Pick<ChatParts, 'conversationList' | 'friendList'>,
    private readonly chat: ChatIdentity,
  ) {
    this.known = this.read();
  }

  /** What has changed since the last look. */
  takeChange(): Partial<ChatFace> {
    const change: Partial<ChatFace> = {};
    for (const [index, { title, avatar }] of this.read().entries()) {
      const known = this.known[index]!;
      // A list that has lost the chat, or knows no name, says nothing about it.
      if (title && title !== known.title) change.title = known.title = title;
      if (avatar !== undefined && avatar !== known.avatar) change.avatar = known.avatar = avatar;
    }
    return change;
  }

  private read(): Partial<ChatFace>[] {
    const { parts, chat } = this;
    const row = parts.conversationList.findConversation(chat.conversationId);
    const friend = chat.isGroup || chat.isSelfLike ? undefined : parts.friendList.findFriend(chat.peerUid);
    return [
      { title: row?.title, avatar: row?.peer?.avatar },
      { title: friend?.remark || friend?.nickname, avatar: friend?.avatar },
    ];
  }
}
