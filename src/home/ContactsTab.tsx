/*
 * Shows the user's friends in name order, with only the rows near the visible part mounted. The
 * store's list goes through useSorted, which sorts without blocking and hands over the result
 * later, and the virtualizer works on that sorted copy. Each row is then placed by its offset
 * inside a container as tall as the full list.
 */
import { useVirtualizer } from '@tanstack/react-virtual';
import { useEffect, useRef, useState } from 'react';
import { sortInSlices, useStore } from '@/base';
import type { FriendUser } from '@/service';
import { chatOpen, friendList } from '@/session';
import { ContactsIcon, VemoAvatar, VemoEmpty } from '@/ui';
import css from './plainTabs.module.css';

const rowHeight = 60;
/**
 * Made once, because building a collator costs far more than comparing with it.
 */
const byName = new Intl.Collator('zh-CN');

/** The user's friends; a tap opens the chat. */
export default function ContactsTab() {
  const scroller = useRef<HTMLDivElement>(null);
  const friends = useStore(friendList, (state) => state.friends);
  const sorted = useSorted(friends);
  const rows = useVirtualizer({
    count: sorted.length,
    getScrollElement: () => scroller.current,
    // Rows aren't measured, so this estimate is final: 100 friends make 6000 px. A row styled to
    // another height would overlap the next or leave a gap.
    estimateSize: () => rowHeight,
    getItemKey: (index) => sorted[index]!.id,
    overscan: 8,
  });
  // The empty state goes by friends, not by sorted, which is still empty while the first sort
  // runs.
  return (
    <div ref={scroller} className={css.scroller}>
      <div className={css.friends} style={{ height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map(({ key, index, start }) => (
          <Friend key={key} friend={sorted[index]!} top={start} />
        ))}
      </div>
      {friends.length === 0 && <VemoEmpty icon={ContactsIcon} title="暂无联系人" />}
    </div>
  );
}

function Friend({ friend, top }: { friend: FriendUser; top: number }) {
  const { id, displayName, avatar } = friend;
  return (
    <button
      type="button"
      className={css.friend}
      style={{ transform: `translateY(${top}px)` }}
      onClick={() => void chatOpen.openPrivate(id, displayName, avatar)}
    >
      <VemoAvatar name={displayName} avatar={avatar} size={40} />
      <span>{displayName}</span>
    </button>
  );
}

/**
 * Until a new sort is done the previous order stays in view, so the result can lag behind the
 * given list.
 */
function useSorted(friends: readonly FriendUser[]): readonly FriendUser[] {
  const [sorted, setSorted] = useState<readonly FriendUser[]>([]);
  useEffect(() => {
    // Belongs to one run of the effect: a sort that ends after the list has changed, or after
    // unmounting, can't overwrite a newer one.
    let isWanted = true;
    void sortInSlices(friends, (a, b) => byName.compare(a.displayName, b.displayName)).then((result) => {
      if (isWanted) setSorted(result);
    });
    return () => {
      isWanted = false;
    };
  }, [friends]);
  return sorted;
}
