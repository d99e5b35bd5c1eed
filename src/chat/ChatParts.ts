import type { Clock } from '@/base';
import type { ScreenshotWatch } from '@/platform';
import type { ImApiService } from '@/service';
import type {
  ChatHiddenStore,
  ChatMemberCache,
  ChatMessageCache,
  ConversationList,
  FriendList,
  GroupInfoCache,
  GroupList,
  ImClient,
  Outbox,
  PendingRecalls,
  SessionController,
} from '@/session';
import type { OpenChats } from './OpenChats';
import type { PeerIdBoundCache } from './PeerIdBoundCache';

/** What every open chat works with. */
export interface ChatParts {
  clock: Clock;
  api: ImApiService;
  im: ImClient;
  session: SessionController;
  conversationList: ConversationList;
  friendList: FriendList;
  groupList: GroupList;
  messages: ChatMessageCache;
  members: ChatMemberCache;
  groups: GroupInfoCache;
  hidden: ChatHiddenStore;
  outbox: Outbox;
  recalls: PendingRecalls;
  openChats: OpenChats;
  screenshots: ScreenshotWatch;
  peerIdBound: PeerIdBoundCache;
  toast: (message: string, durationMs?: number) => void;
}
