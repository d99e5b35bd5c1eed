/*
 * Connects navigation and the home tabs to code that is imported on demand: it only stores
 * functions, so registering loads none of those pages.
 */
import { createElement } from 'react';
import { homeSlots } from '@/home';
import { nav } from '@/nav';

export function registerPages(): void {
  nav.loadPage = async (name) => (await import('./pages')).pages()[name]();
  if (import.meta.env.DEV) {
    const openGallery = async () => {
      const { default: Gallery } = await import('@/ui/Gallery');
      void nav.show('page', () => createElement(Gallery));
    };
    Object.assign(window, { openGallery });
  }
  // Filled in place, so that whoever already holds `homeSlots` sees the loaders.
  Object.assign(homeSlots, {
    contacts: () => import('@/contacts/tab/FriendsPage'),
    discover: () => import('@/moments/feed/DiscoverPage'),
    me: () => import('./meTab'),
  } satisfies typeof homeSlots);
}
