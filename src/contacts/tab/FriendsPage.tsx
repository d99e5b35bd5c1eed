/*
 * Shows the friends as one long list of sections, with the letter index beside it. Friends from
 * the store are filtered, grouped by letter and flattened by rowsOf into rows that each know their
 * section. The index and the list share the current entry: touching the index scrolls the list,
 * and scrolling the list moves the mark in the index. A jump holds the mark until the next touch
 * or turn of the wheel, so the two don't fight over it.
 */
import { useDeferredValue, useMemo, useRef, useState } from 'react';
import { useStore } from '@/base';
import { nav } from '@/nav';
import {
  glideTo,
  groupByLetter,
  type LetterSection,
  LongList,
  type LongListHandle,
  type LongListRow,
  PersonRow,
  personLineFrom,
  personRowHeight,
  SectionLabel,
  sectionLabelHeight,
} from '@/peopleList';
import type { FriendUser, UserSession } from '@/service';
import { chatOpen, FileTransferHelper, friendList, sessionController } from '@/session';
import { FileTransferAvatar, VemoHomeGlassBackground, VemoPullRefresh } from '@/ui';
import css from './FriendsPage.module.css';
import { ShortcutRow } from './ShortcutRow';
import { selfAsContact, specialFriends } from './specialFriends';
import { TouchIndex } from './TouchIndex';

/**
 * Serves as the heading's text, the section's name and the key that "☆" jumps to.
 */
const special = '特别好友';
const jumpMs = 180;
/** The section that has passed this line counts as the current one. */
const currentLinePx = 88;

/** The contacts tab: the user's friends under the letters of their names. */
export default function FriendsPage() {
  const session = useStore(sessionController, (state) => state.session);
  // Sorting thousands may wait until nothing else is to be done.
  const { friends: all, isFriendListKnown } = useDeferredValue(useStore(friendList, (state) => state));
  // Blocked friends are dropped before anything else, so they are missing from the sections, the
  // stars and the count in the footer.
  const friends = useMemo(() => all.filter(({ status }) => status !== 'black'), [all]);
  const sections = useMemo(() => groupByLetter(friends, ({ displayName }) => displayName), [friends]);
  const rows = useMemo(() => rowsOf(session, friends, sections), [session, friends, sections]);

  const [scroller, setScroller] = useState<HTMLElement | null>(null);
  const list = useRef<LongListHandle>(null);
  const [current, setCurrent] = useState('A');
  /** The entry that was jumped to stays current, however short its section, until the user scrolls again. */
  const isHeld = useRef(false);

  const letters = sections.map(({ letter }) => letter).filter((letter) => letter !== '#');
  // "#" is taken out of the letters and put at the end, so it is offered once whether or not
  // somebody stands under it.
  const entries = ['↑', ...(session ? ['☆'] : []), ...letters, '#'];
  // Each branch marks the entry that was really reached. If the list has no heading for the entry,
  // the first letter is tried, and if that fails too the mark stays where it was.
  const jumpTo = (entry: string) => {
    // Set before the scrolling starts, because the glide itself causes scroll events that would
    // move the mark through the sections it passes.
    isHeld.current = true;
    if (entry === '↑' && scroller) {
      glideTo(scroller, 0, jumpMs);
      setCurrent(entry);
    } else if (list.current?.jumpTo(entry === '☆' ? special : entry, jumpMs)) {
      setCurrent(entry);
    } else if (letters[0] && list.current?.jumpTo(letters[0], jumpMs)) {
      // Nobody stands under "#", which is always offered.
      setCurrent(letters[0]);
    }
  };
  // Runs in the capture phase, before the index handles the same touch. A touch on the index
  // therefore first lets go of the old entry and then holds the new one.
  const letGo = () => {
    isHeld.current = false;
  };
  const followScroll = () => {
    if (isHeld.current) return;
    // The list knows only the general row type, but its rows all come from rowsOf, so each carries
    // a section.
    const row = list.current?.rowAt(currentLinePx) as FriendsRow | undefined;
    if (row) setCurrent(row.section);
  };

  // Scroll events don't bubble, so the capture handler is what lets this outer box hear the
  // scroller inside it.
  return (
    <VemoHomeGlassBackground>
      <div
        className={css.tab}
        onPointerDownCapture={letGo}
        onWheelCapture={letGo}
        onScrollCapture={followScroll}
      >
        <VemoPullRefresh
          scrollRef={setScroller}
          hasScrollbar={friends.length === 0}
          onRefresh={() => sessionController.refreshHome()}
        >
          <ShortcutRow />
          <LongList ref={list} rows={rows} scroller={scroller} />
          {friends.length === 0 && isFriendListKnown && <p className={css.nobody}>暂无好友</p>}
          <p className={css.footer}>{friends.length > 0 && `${friends.length}位朋友`}</p>
        </VemoPullRefresh>
        {friends.length > 0 && <TouchIndex entries={entries} current={current} onReach={jumpTo} />}
      </div>
    </VemoHomeGlassBackground>
  );
}

interface FriendsRow extends LongListRow {
  section: string;
}

function rowsOf(
  session: UserSession | null,
  friends: readonly FriendUser[],
  sections: readonly LetterSection<FriendUser>[],
): FriendsRow[] {
  const self = selfAsContact(session);
  // The user and the file helper lead the special section, and both are left out when there is no
  // valid session.
  const own: Omit<FriendsRow, 'section' | 'heightPx'>[] = self
    ? [
        {
          key: 'self',
          render: () => (
            <PersonRow
              name={self.displayName}
              avatar={self.avatar}
              onTap={() => void nav.open('own-profile')}
            />
          ),
        },
        {
          key: 'file-helper',
          render: () => (
            <PersonRow
              name={FileTransferHelper.title}
              avatar=""
              leading={<FileTransferAvatar size={40} />}
              onTap={() => void chatOpen.openFileHelper()}
            />
          ),
        },
      ]
    : [];
  // A special friend also stands under their letter, so the row here gets a key like "star 7"
  // beside the plain 7 further down.
  const stars = specialFriends(friends, session?.id ?? 0);
  return [
    ...sectionOf(special, [...own, ...stars.map((friend) => friendRow(friend, `star ${friend.id}`))]),
    ...sections.flatMap(({ letter, people }) =>
      sectionOf(
        letter,
        people.map((friend) => friendRow(friend, friend.id)),
      ),
    ),
  ];
}

function friendRow(friend: FriendUser, key: LongListRow['key']) {
  return {
    key,
    render: () => (
      <PersonRow
        name={friend.displayName}
        avatar={friend.avatar}
        onTap={() => void nav.open('friend-profile', { user: friend })}
      />
    ),
  };
}

function sectionOf(section: string, rows: readonly Pick<LongListRow, 'key' | 'render'>[]): FriendsRow[] {
  // An empty section gets no heading, which is why a jump to it can fail.
  if (rows.length === 0) return [];
  // The heading's key is the section's name, which is what jumpTo looks for. Of 3 people the first
  // two get a line below them and the last gets none.
  return [
    { key: section, section, heightPx: sectionLabelHeight, render: () => <SectionLabel text={section} /> },
    ...rows.map((row, at) => ({
      ...row,
      section,
      heightPx: personRowHeight,
      lineFromPx: at < rows.length - 1 ? personLineFrom : undefined,
    })),
  ];
}
