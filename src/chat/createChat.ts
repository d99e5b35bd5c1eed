/*
 * Builds chat stores from the app's shared services, so that `ChatStore` gets all it depends on as
 * arguments and tests can pass others.
 */
import { systemClock } from '@/base';
import { lifecycle, screenshotWatch } from '@/platform';
import { imApi } from '@/service';
import {
  chatHiddenStore,
  chatMemberCache,
  chatMessageCache,
  conversationList,
  friendList,
  groupInfoCache,
  groupList,
  imClient,
  onSessionEnd,
  outbox,
  pendingRecalls,
  sessionController,
} from '@/session';
import { VemoToast } from '@/ui';
import type { ChatTarget } from './ChatIdentity';
import { ChatStore } from './ChatStore';
import { OpenChats } from './OpenChats';
import { PeerIdBoundCache } from './PeerIdBoundCache';

/**
 * Created once when the module loads and shared by every chat made here; one per chat would know
 * nothing of the others.
 */
const openChats = new OpenChats(conversationList, lifecycle);
const peerIdBound = new PeerIdBoundCache();
// The cache outlives the single chats, so its memory has to be emptied when the session ends,
// before another user may sign in.
onSessionEnd(() => peerIdBound.clearMemory());

export const createChat = (target: ChatTarget): ChatStore =>
  new ChatStore(target, {
    clock: systemClock,
    api: imApi,
    im: imClient,
    session: sessionController,
    conversationList,
    friendList,
    groupList,
    messages: chatMessageCache,
    members: chatMemberCache,
    groups: groupInfoCache,
    hidden: chatHiddenStore,
    outbox,
    recalls: pendingRecalls,
    openChats,
    screenshots: screenshotWatch,
    peerIdBound,
    toast: (message, durationMs) => VemoToast.show(message, durationMs),
  });
