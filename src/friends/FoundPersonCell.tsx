/*
 * Draws a found person as a row, and the button or note that tells what can be done next. NextStep
 * is exported separately, so that another list can put it at the end of its own rows. It weighs
 * the search result against the live friend list and the pending requests, then opens a chat or
 * calls `onAsk`.
 */
import { useStore } from '@/base';
import type { FriendUser } from '@/service';
import { chatOpen, friendList, pendingFriendApplyStore } from '@/session';
import { VemoAvatar } from '@/ui';
import css from './PersonCell.module.css';

interface FoundPersonCellProps {
  user: FriendUser;
  onAsk: (user: FriendUser) => void;
  /**
   * Without it the person's part of the row is disabled, while the button at the end still works.
   */
  onTap?: () => void;
}

/** Somebody who was found, with what can be done next at the row's end. */
export function FoundPersonCell({ user, onAsk, onTap }: FoundPersonCellProps) {
  const { displayName, username, avatar } = user;
  return (
    <div className={css.cell}>
      <button type="button" className={css.person} disabled={!onTap} onClick={onTap}>
        <VemoAvatar name={displayName} avatar={avatar} size={44} />
        <span className={css.text}>
          <span className={css.name}>{displayName}</span>
          {username && <span className={css.account}>澜朵号：{username}</span>}
        </span>
      </button>
      <NextStep user={user} onAsk={onAsk} />
    </div>
  );
}

/** What can be done next with somebody who was found. */
export function NextStep({ user, onAsk }: Pick<FoundPersonCellProps, 'user' | 'onAsk'>) {
  // `relation` dates from the search, so it decides about friendship only until the friend list is
  // known.
  const { id, displayName, avatar, relation } = user;
  // Both hear of what has changed since the search.
  const isFriend = useStore(friendList, ({ isFriendListKnown }) =>
    isFriendListKnown ? friendList.findFriend(id) !== undefined : relation === 'friend',
  );
  const isAsked = useStore(pendingFriendApplyStore, () => pendingFriendApplyStore.contains(id));
  // Friendship comes first, because the user from the search may still say 'applying' after the
  // request was accepted.
  if ((isAsked || relation === 'applying') && !isFriend) return <span className={css.waiting}>等待验证</span>;
  const act = () => (isFriend ? void chatOpen.openPrivate(id, displayName, avatar) : onAsk(user));
  return (
    <button type="button" className={css.action} onClick={act}>
      {isFriend ? '发消息' : '添加'}
    </button>
  );
}
