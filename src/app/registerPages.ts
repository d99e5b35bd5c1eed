import { homeSlots } from '@/home';
import { nav, type PageLoaders } from '@/nav';

/** The routes that have a page; `pages.ts` has its code. */
const pageNames = [
  'account-search',
  'add-friend',
  'add-me-methods',
  'album-picker',
  'bind-mobile',
  'blacklist',
  'browser',
  'camera',
  'chat',
  'chat-background',
  'chat-background-presets',
  'chat-detail',
  'chat-history',
  'chat-media',
  'contact-picker',
  'contacts-search',
  'favorite-picker',
  'favorites',
  'forward-picker',
  'friend-permission',
  'friend-privacy',
  'friend-profile',
  'friend-remark',
  'friend-settings',
  'friend-verify',
  'greeting-phrases',
  'group-join-applies',
  'group-list',
  'group-manage',
  'group-notice',
  'group-qr',
  'group-qr-join',
  'group-settings',
  'hidden-moments-friends',
  'image-editor',
  'image-viewer',
  'location-pick',
  'location-view',
  'login',
  'moment-publish',
  'my-qr',
  'new-friends',
  'own-profile',
  'pay-settings',
  'phone-contacts',
  'register',
  'reset-password',
  'scan',
  'sticker-manager',
  'switch-account',
  'tag-members',
  'tags',
  'ui-gallery',
  'video-player',
  'vip-group-intro',
  'zombie-fans',
] as const;

export type PageName = (typeof pageNames)[number];

export function registerPages(): void {
  const loaderOf = (name: PageName) => async () => (await import('./pages')).pages()[name]();
  nav.register(Object.fromEntries(pageNames.map((name) => [name, loaderOf(name)])) as PageLoaders);
  Object.assign(homeSlots, {
    contacts: () => import('@/contacts/tab/FriendsPage'),
    discover: () => import('@/moments/feed/DiscoverPage'),
    me: () => import('@/home/MeTab'),
  } satisfies typeof homeSlots);
}
