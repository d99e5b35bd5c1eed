import { useEffect } from 'react';
import { useStore } from '@/base';
import { usePage } from '@/nav';
import { groupList } from '@/session';

/**
 * Closes the page when the user is no longer in the group; the chat below says why. Pages on which one writes stay, so
 * that nothing written is lost.
 */
export function useGroupEnd(groupId: string, isLeaving = false): void {
  const page = usePage();
  const hasEnded = useStore(groupList, ({ ended }) => ended.has(groupId));
  useEffect(() => {
    if (hasEnded && !isLeaving) page.close();
  }, [page, hasEnded, isLeaving]);
}
