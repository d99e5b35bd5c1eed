import type { ChatMessage } from '@/service';
import type { ChatGroup } from './ChatGroup';
import type { GroupNotice } from './GroupNotice';

/** `opening` until the first messages, or the certainty that there are none, are there. */
type ChatPhase = 'opening' | 'ready' | 'closed';

/** What one open chat shows. Unchanged rows and fields keep their identity from state to state. */
export interface ChatState {
  phase: ChatPhase;
  /** The name of the chat: as it was opened, until the lists have another one. */
  title: string;
  /** The picture of a private chat's peer, likewise. */
  avatar: string;
  /** Oldest first, without holes: what is missing is missing at the ends. Key the rows by `rowKey`. */
  messages: readonly ChatMessage[];
  /** Older messages may exist; `loadMore` brings them. */
  hasMore: boolean;
  loadingMore: boolean;
  /** The list shows an older stretch that ends before the newest message; `loadNewer` and `showNewest` go on. */
  hasNewer: boolean;
  /** Rises with every new message of others, so that a list that is scrolled away can count them. */
  arrivedFromOthers: number;
  /** Rises with every message of the user's own: the list goes to the newest one. */
  arrivedFromMe: number;
  /** Unread messages when the chat opened. */
  unreadAtOpening: number;

  /** The peer may be written to without asking first. */
  isFriend: boolean;
  /** Whether the peer's real name is verified; undefined while unknown and in groups. */
  peerIdBound: boolean | undefined;
  /** What the service keeps for this conversation; empty leaves the choice to the device. */
  background: string;
  /** Whether the peer's reading may be shown in a private chat. */
  showsReadStatus: boolean;

  /** Private chats keep the empty group. */
  group: ChatGroup;
  notice: GroupNotice;
}
