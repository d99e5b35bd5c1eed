import type { Store } from '@/base';
import type { ChatMessage } from '@/service';
import type { ChatTarget } from './ChatIdentity';
import type { ChatState } from './ChatState';

/** One open chat: its messages and everything around them that the screen and the composer read. */
export interface ChatStore extends Store<ChatState> {
  readonly target: ChatTarget;
  /** "p_…", "g_…" or "fh_…"; empty when there is no conversation, as while signed out. */
  readonly conversationId: string;
  readonly myUid: number;
  readonly isGroup: boolean;
  readonly isFileHelper: boolean;
  readonly isSelfChat: boolean;
  /** A chat with oneself: the self chat or the file-transfer conversation. */
  readonly isSelfLike: boolean;

  /** Shows what the device holds at once and asks the service for the rest. */
  open(): void;
  close(): void;

  /** The scroll controller tells whether the list follows the newest message. */
  setFollowing(isFollowing: boolean): void;
  /** Done when the older page is in the list, or isn't coming. */
  loadMore(): Promise<void>;
  loadNewer(): Promise<void>;
  showNewest(): void;
  /** Brings a message into the list from wherever it is. False when it can't be found. */
  locate(msgId: string): Promise<boolean>;
  /** Loads back to the first of the messages that were unread at opening, and gives it. */
  findFirstUnread(): Promise<ChatMessage | undefined>;

  /** Adds a message that is on its way to the service, or one that failed before. */
  addPending(message: ChatMessage): void;
  /** Gives a pending row a new content or status, as when its upload is done. */
  replacePending(clientMsgId: string, message: ChatMessage): void;
  removePending(clientMsgId: string): void;
  /** By client id or message id. `needFriendVerify` offers to ask the peer for friendship. */
  markFailed(id: string, needFriendVerify?: boolean): void;
  /** Adds or replaces a message that the service answered with. */
  insertConfirmed(message: ChatMessage): void;
  /** Takes messages out of the list for this user only. Fails when the service refuses. */
  hideForMe(msgIds: readonly string[]): Promise<void>;

  canRecall(message: ChatMessage): boolean;
  recall(message: ChatMessage): void;
  /** For group owners and admins. Gives how many were sent off. */
  recallSelected(msgIds: ReadonlySet<string>): number;

  /** The name of a user in this chat; "对方" for a stranger. */
  displayNameFor(uid: number): string;

  refreshGroup(): Promise<void>;
  /** Hides the notice banner and remembers the notice as read. */
  dismissNotice(): Promise<void>;
  openNotice(): Promise<void>;
  checkIn(): Promise<void>;
  /** Opens the settings of the chat. Gives the id of a message that the user picked there to be shown. */
  openDetail(): Promise<string | undefined>;
}
