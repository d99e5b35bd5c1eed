import { homeSlots } from '@/home';
import { nav, type PageLoaders } from '@/nav';
import { type PageName, pageNames } from './pageNames';

export function registerPages(): void {
  const loaderOf = (name: PageName) => async () => (await import('./pages')).pages()[name]();
  nav.register(Object.fromEntries(pageNames.map((name) => [name, loaderOf(name)])) as PageLoaders);
  if (import.meta.env.DEV) {
    nav.register({ 'ui-gallery': () => import('@/ui/Gallery') });
    Object.assign(window, { openGallery: () => void nav.open('ui-gallery') });
  }
  Object.assign(homeSlots, {
    contacts: () => import('@/contacts/tab/FriendsPage'),
    discover: () => import('@/moments/feed/DiscoverPage'),
    me: () => import('./meTab'),
  } satisfies typeof homeSlots);
}
