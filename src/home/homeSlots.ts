import type { ComponentType } from 'react';
import { ContactsTab } from './ContactsTab';
import { DiscoverTab } from './DiscoverTab';
import { MeTab } from './MeTab';

interface HomeTabProps {
  /** The user looks at the tab. It stays mounted when not. */
  isCurrent: boolean;
}

/** What stands in the tabs that belong to other rooms. */
export const homeSlots: Record<'contacts' | 'discover' | 'me', ComponentType<HomeTabProps>> = {
  contacts: ContactsTab,
  discover: DiscoverTab,
  me: MeTab,
};
