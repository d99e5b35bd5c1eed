import { debugLog, failedUnasked } from '@/base';
import { massSendStore } from '@/masssend';
import { startAlerts } from '@/notify';
import {
  endPageWhenLeft,
  followVisibleArea,
  lifecycle,
  preferences,
  registerServiceWorker,
  whenIdle,
} from '@/platform';
import { tokenStorage } from '@/service';
import {
  appIconBadge,
  chatLocalPrefs,
  chatMemberCache,
  chatMessageCache,
  conversationList,
  groupInfoCache,
  homeSnapshotCache,
  hotPatchStore,
  notificationPrefsStore,
  onSignIn,
  pendingFriendApplyStore,
  sessionController,
} from '@/session';
import { applyTheme } from '@/ui';
import { walletLedgerCache } from '@/wallet';
import { followUpdates } from './followUpdates';

/** What the first picture depends on. */
export async function loadLook(): Promise<void> {
  endPageWhenLeft();
  followVisibleArea();
  followUpdates();
  await attempt('preferences', () => chatLocalPrefs.init());
  followLook();
  chatLocalPrefs.subscribe(followLook);
}

/** Opens the stores and restores the session. A store that fails works from memory; the app starts all the same. */
export async function startUp(): Promise<void> {
  // All tabs have the same user: one that went on as the last one would also forget the new one's session.
  preferences.watchOtherTabs('im_token', () => location.reload());
  void attempt('alerts', () => startAlerts());
  void attempt('service worker', () => registerServiceWorker(lifecycle));
  await attempt('session store', () => tokenStorage.init());
  openStores({ notificationPrefsStore, hotPatchStore, homeSnapshotCache, walletLedgerCache });
  // The home shows the lists and the last payment. One worker reads all files in turn, so the others open behind it.
  const stopWaiting = sessionController.subscribe(() => {
    if (sessionController.state.bootstrapping) return;
    stopWaiting();
    whenIdle(() => openStores({ chatMessageCache, chatMemberCache, groupInfoCache }));
  });
  void attempt('friend requests', () => pendingFriendApplyStore.ensureLoaded());
  // Nobody looks at these before the home stands.
  onSignIn({
    reload: async () => {
      whenIdle(() => void attempt('privacy', reloadPrivacy));
      whenIdle(() => void attempt('updates', checkForUpdates));
      return undefined;
    },
  });
  massSendStore.goOn = () => whenIdle(() => void attempt('mass send', goOnSending));
  appIconBadge.start(conversationList);
  whenIdle(() => void attempt('updates', checkForUpdates));
  await sessionController.bootstrap();
}

function openStores(stores: Record<string, { init(): Promise<unknown> }>): void {
  for (const [name, store] of Object.entries(stores)) void attempt(name, () => store.init());
}

async function reloadPrivacy(): Promise<void> {
  const { privacyFriendStore } = await import('@/contacts/privacy/PrivacyFriendStore');
  await privacyFriendStore.reload();
}

/** Also without anybody signed in: the first call starts the checks that follow. */
async function checkForUpdates(): Promise<void> {
  const { appUpdateService } = await import('@/me/update/appUpdate');
  await appUpdateService.start();
  await appUpdateService.checkQuietly();
}

async function goOnSending(): Promise<void> {
  const { massSender } = await import('@/masssend/sender');
  await massSender.run();
}

async function attempt(name: string, work: () => Promise<unknown>): Promise<void> {
  try {
    await work();
  } catch (error) {
    failedUnasked(error);
    debugLog('[start]', `${name} failed:`, error);
  }
}

function followLook(): void {
  const { themeMode, fontScale } = chatLocalPrefs.state;
  applyTheme(themeMode === 'dark' || themeMode === 'system' ? themeMode : 'light');
  document.documentElement.style.setProperty('--vemo-text-scale', String(fontScale));
}
