import type { ComponentType, ReactNode } from 'react';
import { ContactsTab } from './ContactsTab';
import { DiscoverTab } from './DiscoverTab';
import { MeTab } from './MeTab';

export interface HomeTabProps {
  /** The user looks at the tab. It stays mounted when not. */
  isCurrent: boolean;
}

/** What the home shows of higher rooms. */
export const homeSlots = {
  /** Draws the emoji in a line of text. */
  textWithEmoji: (text: string): ReactNode => text,

  // The tabs that belong to other rooms.
  contacts: ContactsTab as ComponentType<HomeTabProps>,
  discover: DiscoverTab as ComponentType<HomeTabProps>,
  me: MeTab as ComponentType<HomeTabProps>,
};
