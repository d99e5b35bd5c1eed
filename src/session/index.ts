import { systemClock } from '@/base';
import { badge, databases, fileStore, hostBridge, lifecycle, openSocket, preferences } from '@/platform';
import { AppConfig, apiClient, authService, chatImagePrepare, imApi, tokenStorage } from '@/service';
import { AppIconBadge } from './AppIconBadge';
import { ChatDrafts } from './ChatDrafts';
import { ChatHiddenStore } from './ChatHiddenStore';
import { ChatLocalPrefs } from './ChatLocalPrefs';
import { ChatMemberCache } from './ChatMemberCache';
import { ChatMessageCache } from './ChatMessageCache';
import { ChatOpen } from './ChatOpen';
import { ChatOpenRequest } from './ChatOpenRequest';
import { DomainBlacklistStore } from './DomainBlacklistStore';
import { FeatureFlags } from './FeatureFlags';
import { GroupInfoCache } from './GroupInfoCache';
import { HomeLists } from './HomeLists';
import { HomeSnapshotCache } from './HomeSnapshotCache';
import { HotPatchStore } from './HotPatchStore';
import { ImClient } from './ImClient';
import { ImKeepAlive } from './ImKeepAlive';
import { NotificationPrefsStore } from './NotificationPrefsStore';
import { Outbox } from './outbox/Outbox';
import { obstacleFor } from './outbox/obstacleFor';
import { PcSessionStore } from './PcSessionStore';
import { PendingFriendApplyStore } from './PendingFriendApplyStore';
import { PendingRecalls } from './PendingRecalls';
import { PushClient } from './PushClient';
import { SessionController } from './SessionController';
import { onSessionEnd } from './sessionResets';
import { onSignIn, sessionSlots } from './sessionSlots';

export * from './AppIconBadge';
export * from './ChatDrafts';
export * from './ChatHiddenStore';
export * from './ChatLocalPrefs';
export * from './ChatMemberCache';
export * from './ChatMessageCache';
export * from './ChatOpenRequest';
export type { ConversationList } from './ConversationList';
export * from './conversationIds';
export { unreadBadgeTotal } from './conversationOrder';
export * from './DomainBlacklistStore';
export * from './FeatureFlags';
export type { FriendList } from './FriendList';
export { applyTimeMs, type FriendRequests, isAnswerable, isFresh } from './FriendRequests';
export * from './fileTransfer';
export * from './GroupInfoCache';
export type { GroupList } from './GroupList';
export * from './HomeSnapshotCache';
export * from './HotPatchStore';
export * from './ImClient';
export * from './ImKeepAlive';
export { decodeStored, LocalDatabase, moveFromPreferences } from './LocalDatabase';
export * from './mergeServerPage';
export * from './NotificationPrefsStore';
export { findLeftovers } from './outbox/findLeftovers';
export { Outbox, type OutboxListener } from './outbox/Outbox';
export { isStranger } from './outbox/obstacleFor';
export {
  type FileRole,
  type Outcome,
  obstacleTexts,
  type Posted,
  type PostFiles,
  type PostOptions,
  type PostTarget,
} from './outbox/Post';
export * from './PendingFriendApplyStore';
export * from './PendingRecalls';
export * from './PushClient';
export type { SessionController } from './SessionController';
export * from './sendFailure';
export { onSessionEnd, type SessionEnd, sessionEpoch } from './sessionResets';
export { type IncomingMessage, onSignIn, type Question, type SignInStep, sessionSlots } from './sessionSlots';
export * from './withoutGap';

export const chatLocalPrefs = new ChatLocalPrefs(preferences);
export const notificationPrefsStore = new NotificationPrefsStore(preferences);
export const chatHiddenStore = new ChatHiddenStore(preferences);
export const hotPatchStore = new HotPatchStore(preferences);
export const featureFlags = new FeatureFlags(preferences, imApi, hotPatchStore);
export const domainBlacklistStore = new DomainBlacklistStore(imApi);
export const pushClient = new PushClient(preferences, imApi);
export const imKeepAlive = new ImKeepAlive(hostBridge);
const viewerUid = () => sessionController.myUid;
export const imClient = new ImClient({
  clock: systemClock,
  openSocket,
  lifecycle,
  base: () => AppConfig.wsBase,
  keepAlive: imKeepAlive,
  onReturn: () => void domainBlacklistStore.reload(),
});
export const outbox = new Outbox({
  clock: systemClock,
  preferences,
  files: fileStore,
  im: imClient,
  api: imApi,
  images: chatImagePrepare,
  myUid: viewerUid,
  obstacle: (target) => obstacleFor(target, viewer()),
  tell: (text) => sessionSlots.toast(text, 4000),
  loadUploader: () => import('./outbox/uploadFiles'),
});
export const chatOpenRequest = new ChatOpenRequest();
export const pcSessionStore = new PcSessionStore(apiClient);
export const chatDrafts = new ChatDrafts(preferences);
export const pendingFriendApplyStore = new PendingFriendApplyStore(preferences, imApi, systemClock);
export const pendingRecalls = new PendingRecalls();

export const chatMessageCache = new ChatMessageCache(databases, preferences, pendingRecalls, viewerUid);
export const chatMemberCache = new ChatMemberCache(databases, preferences);
export const groupInfoCache = new GroupInfoCache(databases, preferences);
export const homeSnapshotCache = new HomeSnapshotCache(databases);

const homeLists = new HomeLists({
  clock: systemClock,
  preferences,
  api: imApi,
  viewerUid,
  im: imClient,
  snapshots: homeSnapshotCache,
  messages: chatMessageCache,
  recalls: pendingRecalls,
  hidden: chatHiddenStore,
  outbox,
});
export const conversationList = homeLists.conversations;
export const friendList = homeLists.friends;
export const friendRequests = homeLists.requests;
export const groupList = homeLists.groups;

export const sessionController: SessionController = new SessionController({
  clock: systemClock,
  apiClient,
  auth: authService,
  tokenStorage,
  im: imClient,
  home: homeLists,
  blockedDomains: domainBlacklistStore,
  features: featureFlags,
  push: pushClient,
  keepAlive: imKeepAlive,
  pcSession: pcSessionStore,
});
export const appIconBadge = new AppIconBadge(systemClock, badge);
export const chatOpen = new ChatOpen(
  sessionController,
  conversationList,
  chatMessageCache,
  chatMemberCache,
  imApi,
);

const viewer = () => ({
  ...friendList.state,
  myUid: sessionController.myUid,
  groupInfo: (groupId: string) => groupInfoCache.loadSync(groupId),
});

onSignIn({ reload: () => pendingFriendApplyStore.review() });
onSessionEnd((end) => {
  outbox.leave();
  homeSnapshotCache.clearMemory();
  pendingRecalls.clear();
  if (end === 'switch') return;
  domainBlacklistStore.resetSession();
  void appIconBadge.clear();
});
