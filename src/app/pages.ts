/*
 * Maps page names to functions that import the page's module, so building the table runs none of
 * the imports written in it. `nav.loadPage`, set in `registerPages`, imports this module, calls
 * `pages()`, picks the entry by name and calls it. The bare import of `./fillPageSlots` has no
 * binding to use: it runs for its side effects when this module is first evaluated, hence before
 * any loader here can be called. The return type turns a page name without a loader into a type
 * error.
 */
import type { PageLoaders } from '@/nav';
import { signinRoutes } from '@/signin';
import './fillPageSlots';
import type { PageName } from './registerPages';

/**
 * Which code stands behind each route. A page is fetched when it is first opened, and this table with the first of
 * them; the first load has the names only.
 */
export function pages(): Required<Pick<PageLoaders, PageName>> {
  // Each call builds a fresh object of small functions. Nothing needs caching here, because the
  // module system keeps what it has loaded: opening `wallet` twice evaluates its module once. An
  // entry written below the spread wins over one of the same name in `signinRoutes`.
  return {
    ...signinRoutes,
    'album-picker': () => import('@/media/album/ChatAlbumPickerPage'),
    'account-search': () => import('@/friends/AccountSearchPage'),
    'add-friend': () => import('@/friends/AddFriendPage'),
    // This loader resolves to the component itself, taken from a named export, while the others
    // written here resolve to the whole module.
    browser: () =>
      import('@/browser/VemoInAppBrowserPage').then(({ VemoInAppBrowserPage }) => VemoInAppBrowserPage),
    // The path stays a literal inside `import()`, so that the bundler can find the module and
    // split it off. A path put together from the route name would hide it.
    camera: () => import('@/media/camera/ChatCameraPage'),
    chat: () => import('./chatRooms'),
    'chat-background': () => import('@/media/background/ChatBackgroundPage'),
    'chat-background-presets': () => import('@/media/background/ChatBgPresetPage'),
    'chat-media': () => import('@/media/gallery/ChatMediaGalleryPage'),
    'contacts-search': () => import('@/friends/ContactsSearchPage'),
    'contact-picker': () => import('@/contacts/picker/FriendSelectContactPage'),
    'chat-detail': () => import('@/groups/info/ChatDetailPage'),
    'group-join-applies': () => import('@/groups/manage/GroupJoinAppliesPage'),
    'group-manage': () => import('@/groups/manage/GroupManagePage'),
    'group-notice': () => import('@/groups/notice/GroupNoticePage'),
    'group-settings': () => import('@/groups/info/GroupSettingsPage'),
    'group-list': () => import('@/contacts/groups/GroupListPage'),
    tags: () => import('@/contacts/tags/TagsPage'),
    'tag-members': () => import('@/contacts/tags/TagMembersPage'),
    'friend-profile': () => import('@/contacts/profile/FriendProfilePage'),
    'friend-settings': () => import('@/contacts/friend/FriendSettingsPage'),
    'friend-permission': () => import('@/contacts/friend/FriendPermissionPage'),
    'friend-remark': () => import('@/contacts/friend/FriendRemarkEditPage'),
    // Route names and file names need not agree: `own-profile` opens `SelfContactProfilePage`. A
    // page file can move by changing its path here, while its key must stay what callers pass to
    // `nav`.
    blacklist: () => import('@/contacts/friend/BlacklistPage'),
    'friend-privacy': () => import('@/contacts/privacy/PrivacyFriendSettingsPage'),
    'add-me-methods': () => import('@/contacts/privacy/AddMeMethodsPage'),
    'greeting-phrases': () => import('@/contacts/privacy/GreetingPhrasesPage'),
    'hidden-moments-friends': () => import('@/contacts/privacy/PrivacyMemberListPage'),
    'own-profile': () => import('@/contacts/profile/SelfContactProfilePage'),
    'chat-history': () => import('@/forward/record/ChatHistoryDetailPage'),
    // For example, `nav.loadPage('favorites')` gets this function from the table and calls it; a
    // failed import rejects the promise that `loadPage` returned.
    favorites: () => import('@/forward/favorites/FavoritesPage'),
    'favorite-picker': () => import('@/forward/favorites/FavoritePickPage'),
    'forward-picker': () => import('@/forward/targets/ForwardTargetPickerPage'),
    'friend-verify': () => import('@/friends/FriendVerifySendPage'),
    'location-pick': () => import('@/location/pick/ChatLocationPickPage'),
    'location-view': () => import('@/location/view/ChatLocationViewPage'),
    'group-qr': () => import('@/scan/GroupQrCodePage'),
    'group-qr-join': () => import('@/scan/GroupQrJoinPage'),
    'image-editor': () => import('@/media/editor/ChatImageEditorPage'),
    'image-viewer': () => import('@/media/viewer/ImagePreviewPage'),
    'moment-publish': () => import('@/moments/publish/MomentPublishPage'),
    'my-qr': () => import('@/scan/MyQrCodePage'),
    'new-friends': () => import('@/friends/NewFriendsPage'),
    'pay-settings': () => import('@/money/password/PaymentSettingsPage'),
    'phone-contacts': () => import('@/friends/PhoneContactsPage'),
    scan: () => import('@/scan/ScanPage'),
    'sticker-manager': () => import('@/bubbles/panel/StickerManagePage'),
    'ui-gallery': () => import('@/ui/Gallery'),
    'zombie-fans': () => import('@/friends/ZombieFansPage'),
    'vip-group-intro': () => import('@/membership/VipGroupIntroPage'),
    'video-player': () => import('@/media/player/VideoPlayerPage'),
    'bill-detail': () => import('@/wallet/bills/WalletBillDetailPage'),
    'pay-assistant': () => import('@/wallet/assistant/BrentoPayChatPage'),
    'service-center': () => import('@/wallet/home/WalletServiceCenterPage'),
    'service-hub': () => import('@/wallet/home/ServiceHubPage'),
    'stats-category': () => import('@/wallet/stats/StatsCategoryPage'),
    wallet: () => import('@/wallet/home/WalletPage'),
    'wallet-bills': () => import('@/wallet/bills/WalletBillsPage'),
    'wallet-stats': () => import('@/wallet/stats/WalletStatsPage'),
  };
}
