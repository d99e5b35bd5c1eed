/*
 * Lists the friends whose moments are hidden, and lets the user add friends to that list or take
 * them out. The rows are derived from the shared friend list; the page itself keeps only the
 * choice, the busy flag and the scrolling parts. Adding and removing both go through one function,
 * which changes the friends in turn and then refreshes the friend list.
 */
import { useMemo, useRef, useState } from 'react';
import { compareText, errorText, longToastMs, useStore } from '@/base';
import {
  LetterIndex,
  LongList,
  type LongListHandle,
  letterOf,
  PersonRow,
  personLineFrom,
  personRowHeight,
} from '@/peopleList';
import { imApi } from '@/service';
import { friendList, sessionEpoch } from '@/session';
import { EmptyNote, LoadState, Page, Tick, VemoToast } from '@/ui';
import { NoFriends } from '../NoFriends';
import css from './members.module.css';
import { pickFriends, toggled } from './PickFriendsPage';

/** The friends whose moments the user doesn't see. */
export default function PrivacyMemberListPage() {
  const friends = useStore(friendList, (state) => state.friends);
  // Blocked friends are left out here once, for the members as well as for the candidates to add.
  const open = useMemo(() => friends.filter(({ status }) => status !== 'black'), [friends]);
  // Sorted by letter only; within a letter the friends keep the order of the friend list, as the
  // sort is stable. The filter makes a new array, so sorting doesn't touch the store's own.
  const members = useMemo(
    () =>
      open
        .filter(({ hideTheirMoments }) => hideTheirMoments)
        .map((friend) => ({ friend, letter: letterOf(friend.displayName) }))
        .sort((a, b) => compareText(a.letter, b.letter)),
    [open],
  );
  /** Undefined while rows aren't chosen. */
  const [chosen, setChosen] = useState<readonly number[]>();
  const [isBusy, setIsBusy] = useState(false);
  // The scrolling element goes away while the page is busy and a new one comes afterwards; held as
  // state, each change reaches the list.
  const [scroller, setScroller] = useState<HTMLElement | null>(null);
  const list = useRef<LongListHandle>(null);

  /** One after another; the first failure ends it. True when all were done. */
  const hide = async (ids: readonly number[], hideTheirMoments: boolean): Promise<boolean> => {
    // Taken before the first request, so that a change of session stops the loop and keeps its
    // error from being shown.
    const epoch = sessionEpoch();
    setIsBusy(true);
    try {
      for (const id of ids) {
        const change = { hideTheirMoments };
        await friendList.changeFriend(id, change, () => imApi.setFriendPerm(id, change));
        if (epoch !== sessionEpoch()) return false;
      }
      return true;
    } catch (error) {
      if (epoch === sessionEpoch()) VemoToast.show(errorText(error), longToastMs);
      return false;
    } finally {
      // Also for those that were done before a failure.
      await friendList.refresh();
      setIsBusy(false);
    }
  };
  const add = async () => {
    const ids = await pickFriends(open.filter(({ hideTheirMoments }) => !hideTheirMoments));
    if (ids) await hide(ids, true);
  };
  // The first tap starts choosing, a tap with nothing chosen ends it, and a tap with ids takes
  // those friends out of the list. When that fails, the choice stays as it was.
  const remove = async () => {
    if (!chosen) setChosen([]);
    else if (chosen.length === 0 || (await hide(chosen, false))) setChosen(undefined);
  };

  // Rows take taps and show ticks only while choosing. The last row gets no line: of three
  // members, rows 0 and 1 have one and row 2 has none.
  const rows = members.map(({ friend: { id, displayName, avatar } }, at) => ({
    key: id,
    heightPx: personRowHeight,
    lineFromPx: at < members.length - 1 ? personLineFrom : undefined,
    render: () => (
      <PersonRow
        name={displayName}
        avatar={avatar}
        before={chosen && <Tick isOn={chosen.includes(id)} />}
        isChosen={chosen?.includes(id)}
        onTap={chosen && (() => setChosen(toggled(chosen, id)))}
      />
    ),
  }));
  const jumpTo = (letter: string) => {
    // As the members are sorted by letter, the first match is the top of its group. A letter
    // without members does nothing.
    const first = members.find((member) => member.letter === letter);
    if (first) list.current?.jumpTo(first.friend.id, 200);
  };
  const count = chosen?.length ?? 0;
  return (
    <Page
      title="不看他的澜朵圈"
      bodyClassName={css.still}
      footer={
        <div className={css.bar}>
          <button type="button" disabled={isBusy} onClick={() => void add()}>
            添加
          </button>
          <button
            type="button"
            className={count > 0 ? css.remove : undefined}
            disabled={isBusy || members.length === 0}
            onClick={() => void remove()}
          >
            {count > 0 ? `移出(${count})` : '移出'}
          </button>
        </div>
      }
    >
      {isBusy ? (
        <LoadState />
      ) : (
        <>
          <div ref={setScroller} className={css.scroller}>
            {members.length === 0 && (
              <NoFriends>
                <EmptyNote>暂无成员</EmptyNote>
              </NoFriends>
            )}
            <LongList ref={list} rows={rows} scroller={scroller} />
          </div>
          <LetterIndex current="" present={new Set(members.map(({ letter }) => letter))} onPick={jumpTo} />
        </>
      )}
    </Page>
  );
}
