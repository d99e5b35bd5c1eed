import { longToastMs, systemClock } from '@/base';
import {
  badge,
  databases,
  fileStore,
  hostBridge,
  lifecycle,
  openSocket,
  preferences,
  tabs,
} from '@/platform';
import {
  AppConfig,
  apiClient,
  authService,
  chatImagePrepare,
  createImApi,
  imApi,
  tokenStorage,
} from '@/service';
import { ChatOpen } from './ChatOpen';
import { ChatOpenRequest } from './ChatOpenRequest';
import { ChatMemberCache } from './caches/ChatMemberCache';
import { ChatMessageCache } from './caches/ChatMessageCache';
import { GroupInfoCache } from './caches/GroupInfoCache';
import { HomeSnapshotCache } from './caches/HomeSnapshotCache';
import { PendingRecalls } from './caches/PendingRecalls';
import { ImClient } from './link/ImClient';
import { ImKeepAlive } from './link/ImKeepAlive';
import { PcSessionStore } from './link/PcSessionStore';
import { PushClient } from './link/PushClient';
import { AppIconBadge } from './lists/AppIconBadge';
import { HomeLists } from './lists/HomeLists';
import { PendingFriendApplyStore } from './lists/PendingFriendApplyStore';
import { Outbox } from './outbox/Outbox';
import { obstacleFor } from './outbox/obstacleFor';
import { SessionController } from './SessionController';
import { onSessionEnd } from './sessionResets';
import { onSignIn, sessionSlots } from './sessionSlots';
import { ChatDrafts } from './settings/ChatDrafts';
import { ChatHiddenStore } from './settings/ChatHiddenStore';
import { ChatLocalPrefs } from './settings/ChatLocalPrefs';
import { DomainBlacklistStore } from './settings/DomainBlacklistStore';
import { FeatureFlags } from './settings/FeatureFlags';
import { HotPatchStore } from './settings/HotPatchStore';
import { NotificationPrefsStore } from './settings/NotificationPrefsStore';

export * from './ChatOpenRequest';
export * from './caches/ChatMemberCache';
export * from './caches/ChatMessageCache';
export * from './caches/GroupInfoCache';
export * from './caches/HomeSnapshotCache';
export { decodeStored, LocalDatabase, moveFromPreferences } from './caches/LocalDatabase';
export * from './caches/mergeServerPage';
export * from './caches/PendingRecalls';
export * from './caches/withoutGap';
export * from './conversationIds';
export * from './fileTransfer';
export * from './link/ImClient';
export * from './link/ImKeepAlive';
export * from './link/PushClient';
export * from './link/sendFailure';
export * from './lists/AppIconBadge';
export type { ConversationList } from './lists/ConversationList';
export { unreadBadgeTotal } from './lists/conversationOrder';
export type { FriendList } from './lists/FriendList';
export { applyTimeMs, type FriendRequests, isAnswerable, isFresh } from './lists/FriendRequests';
export type { GroupList } from './lists/GroupList';
export * from './lists/PendingFriendApplyStore';
export { OnceOnly } from './OnceOnly';
export { findLeftovers } from './outbox/findLeftovers';
export { countFailure, isHopeless } from './outbox/http/isHopeless';
export { retryPauseMs } from './outbox/LinkLine';
export { Outbox, type OutboxListener } from './outbox/Outbox';
export { isStranger, silenceOf } from './outbox/obstacleFor';
export {
  type FileRole,
  type Outcome,
  obstacleTexts,
  type Posted,
  type PostFiles,
  type PostOptions,
  type PostTarget,
} from './outbox/Post';
export { Refresher, type RefresherParts } from './Refresher';
export type { SessionController } from './SessionController';
export { onSessionEnd, type SessionEnd, sessionEpoch } from './sessionResets';
export { type IncomingMessage, onSignIn, sessionSlots } from './sessionSlots';
export * from './settings/ChatDrafts';
export * from './settings/ChatHiddenStore';
export * from './settings/ChatLocalPrefs';
export * from './settings/DomainBlacklistStore';
export * from './settings/FeatureFlags';
export * from './settings/HotPatchStore';
export * from './settings/NotificationPrefsStore';
export * from './settings/ownKey';

const viewerUid = () => sessionController.myUid;
export const chatLocalPrefs = new ChatLocalPrefs(preferences);
export const notificationPrefsStore = new NotificationPrefsStore(preferences);
export const chatHiddenStore = new ChatHiddenStore(preferences, viewerUid);
export const hotPatchStore = new HotPatchStore(preferences);
export const featureFlags = new FeatureFlags(preferences, imApi, hotPatchStore);
export const domainBlacklistStore = new DomainBlacklistStore(imApi);
const pushClient = new PushClient(preferences, imApi);
const imKeepAlive = new ImKeepAlive(hostBridge);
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
  tabs,
  im: imClient,
  api: (signal) => createImApi(apiClient.until(signal), chatImagePrepare),
  images: chatImagePrepare,
  myUid: viewerUid,
  obstacle: (target) => obstacleFor(target, viewer()),
  tell: (text) => sessionSlots.toast(text, longToastMs),
  loadHttpQueues: () => import('./outbox/http/HttpQueues'),
});
export const chatOpenRequest = new ChatOpenRequest();
export const pcSessionStore = new PcSessionStore(apiClient);
export const chatDrafts = new ChatDrafts(preferences);
export const pendingFriendApplyStore = new PendingFriendApplyStore(
  preferences,
  imApi,
  systemClock,
  viewerUid,
);
export const pendingRecalls = new PendingRecalls(preferences, viewerUid);

export const chatMessageCache = new ChatMessageCache(databases, preferences, pendingRecalls, viewerUid);
export const chatMemberCache = new ChatMemberCache(databases, preferences);
export const groupInfoCache = new GroupInfoCache(databases, preferences, viewerUid);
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
  if (end === 'switch') return;
  domainBlacklistStore.resetSession();
  void appIconBadge.clear();
});
