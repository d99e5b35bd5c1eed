/*
 * Lists blocked friends and lets the user release them. The rows are derived from the shared
 * friend list and not kept here, so a released friend drops out once the list holds another status
 * for it. Releasing asks first, then changes the friend and refreshes home.
 */
import { useMemo, useState } from 'react';
import { errorText, longToastMs, useStore } from '@/base';
import { nav } from '@/nav';
import { LongList, PersonRow, personLineFrom, personRowHeight } from '@/peopleList';
import { type FriendUser, imApi } from '@/service';
import { friendList, sessionController } from '@/session';
import { EmptyNote, Page, showVemoConfirmDialog, VemoPullRefresh, VemoToast } from '@/ui';
import { NoFriends } from '../NoFriends';
import css from './BlacklistPage.module.css';

/** The friends whom the user has blocked. */
export default function BlacklistPage() {
  const friends = useStore(friendList, (state) => state.friends);
  // Filtering makes a new array, so without the memo `rows` below would be built again on every
  // render.
  const blocked = useMemo(() => friends.filter(({ status }) => status === 'black'), [friends]);
  // State and not a ref: setting it renders again, which is how `LongList` gets the element after
  // a first render with null.
  const [scroller, setScroller] = useState<HTMLElement | null>(null);
  const rows = useMemo(
    () =>
      blocked.map((friend) => ({
        key: friend.id,
        heightPx: personRowHeight,
        lineFromPx: personLineFrom,
        render: () => <BlockedRow friend={friend} />,
      })),
    [blocked],
  );
  return (
    <Page title="黑名单" bodyClassName={css.body}>
      {blocked.length === 0 ? (
        <NoFriends>
          <EmptyNote>黑名单为空</EmptyNote>
        </NoFriends>
      ) : (
        <VemoPullRefresh scrollRef={setScroller} onRefresh={() => sessionController.refreshHome()}>
          <LongList rows={rows} scroller={scroller} />
        </VemoPullRefresh>
      )}
    </Page>
  );
}

function BlockedRow({ friend }: { friend: FriendUser }) {
  return (
    <PersonRow
      name={friend.displayName}
      avatar={friend.avatar}
      onTap={() => void nav.open('friend-profile', { user: friend })}
    >
      <button type="button" className={css.release} onClick={() => void release(friend)}>
        取消拉黑
      </button>
    </PersonRow>
  );
}

/**
 * Declining the question changes nothing. A failure of the change or of the refresh after it ends
 * in the same toast, so a toast doesn't prove that the friend is still blocked.
 */
async function release({ id, displayName }: FriendUser): Promise<void> {
  const isSure = await showVemoConfirmDialog({
    title: '取消拉黑',
    message: `确定将「${displayName}」移出黑名单？`,
    confirmLabel: '确定',
  });
  if (!isSure) return;
  try {
    await friendList.changeFriend(id, { status: 'normal' }, () => imApi.blackFriend(id, false));
    await sessionController.refreshHome();
  } catch (error) {
    VemoToast.show(errorText(error), longToastMs);
  }
}
