import { useMemo } from 'react';
import { useStore } from '@/base';
import { chatOpen, friendList } from '@/session';
import { ContactsIcon, VemoAvatar, VemoEmpty } from '@/ui';
import css from './plainTabs.module.css';

const byName = new Intl.Collator('zh-CN');

/** The user's friends; a tap opens the chat. */
export default function ContactsTab() {
  const friends = useStore(friendList, (state) => state.friends);
  const sorted = useMemo(
    () => friends.toSorted((a, b) => byName.compare(a.displayName, b.displayName)),
    [friends],
  );
  return (
    <div className={css.scroller}>
      {sorted.map((friend) => (
        <button
          key={friend.id}
          type="button"
          className={css.friend}
          onClick={() => void chatOpen.openPrivate(friend.id, friend.displayName, friend.avatar)}
        >
          <VemoAvatar name={friend.displayName} avatar={friend.avatar} size={40} />
          <span>{friend.displayName}</span>
        </button>
      ))}
      {sorted.length === 0 && <VemoEmpty icon={ContactsIcon} title="暂无联系人" />}
    </div>
  );
}
