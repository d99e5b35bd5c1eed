/*
 * Opens a page on which friends are ticked on and off, and hands back the chosen ids when the
 * finish button is tapped. The choice lives only in the page's own state, as an array of ids, and
 * nothing outside is changed, so acting on the result is up to the caller.
 */
import { useState } from 'react';
import { nav } from '@/nav';
import { LongList, PersonRow, personLineFrom, personRowHeight } from '@/peopleList';
import type { FriendUser } from '@/service';
import { AppBarButton, EmptyNote, Page, Tick } from '@/ui';
import css from './members.module.css';

/** Lets the user choose some friends out of a plain list. Gives their ids in the order of choosing. */
export function pickFriends(candidates: readonly FriendUser[]): Promise<number[] | undefined> {
  return nav.show<number[]>('page', (close) => <PickFriendsPage candidates={candidates} close={close} />);
}

interface PickFriendsPageProps {
  candidates: readonly FriendUser[];
  close: (ids: number[]) => void;
}

function PickFriendsPage({ candidates, close }: PickFriendsPageProps) {
  const [chosen, setChosen] = useState<readonly number[]>([]);
  // State rather than a ref, so that the list renders again with its scroller once the element
  // exists.
  const [scroller, setScroller] = useState<HTMLElement | null>(null);
  const rows = candidates.map(({ id, displayName, avatar }) => ({
    key: id,
    heightPx: personRowHeight,
    lineFromPx: personLineFrom,
    render: () => (
      <PersonRow
        name={displayName}
        avatar={avatar}
        onTap={() => setChosen(toggled(chosen, id))}
        isChosen={chosen.includes(id)}
      >
        <Tick isOn={chosen.includes(id)} />
      </PersonRow>
    ),
  }));
  return (
    <Page
      title="选择联系人"
      bodyRef={setScroller}
      actions={
        <AppBarButton
          className={css.finish}
          disabled={chosen.length === 0}
          onClick={() => close([...chosen])}
        >
          {chosen.length > 0 ? `完成(${chosen.length})` : '完成'}
        </AppBarButton>
      }
    >
      {candidates.length === 0 && <EmptyNote>暂无可选联系人</EmptyNote>}
      <LongList rows={rows} scroller={scroller} />
    </Page>
  );
}

/**
 * Gives a new array, so React sees a changed state. An id chosen again goes to the end: from [3,
 * 5], toggling 3 gives [5], and toggling it once more gives [5, 3].
 */
export function toggled(ids: readonly number[], id: number): number[] {
  return ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id];
}
