import type { ReactNode } from 'react';
import { useStore } from '@/base';
import { friendList } from '@/session';
import { LoadState } from '@/ui';

/** Stands in place of friends where there are none to show. Only once all are known does it say so by its children. */
export function NoFriends({ children }: { children: ReactNode }) {
  const isKnown = useStore(friendList, ({ isFriendListKnown }) => isFriendListKnown);
  return isKnown ? children : <LoadState />;
}
