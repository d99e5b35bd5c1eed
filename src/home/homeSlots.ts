import type { ReactNode } from 'react';

export interface HomeTabProps {
  /** The user looks at the tab. It stays mounted when not. */
  isCurrent: boolean;
}

type LoadTab = () => Promise<{ default: (props: HomeTabProps) => ReactNode }>;

/** The code of the tabs besides the chats. It is fetched when the chats are painted, or when a tab is tapped. */
export const homeSlots = {} as Record<'contacts' | 'discover' | 'me', LoadTab>;
