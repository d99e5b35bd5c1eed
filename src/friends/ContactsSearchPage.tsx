/*
 * Searches in two places with one field. Typing filters the friend list on the device at once, and
 * submitting asks the service through an AccountSearch. Both results become rows of a single
 * LongList, friends first and then the people who aren't already among them. An edit that changes
 * the query hides the service's people until it is searched for again or typed back.
 */
import { type ReactNode, useMemo, useState } from 'react';
import { accountIn, longToastMs, usePageState, useStore } from '@/base';
import { nav, usePage } from '@/nav';
import {
  LongList,
  type LongListRow,
  PersonRow,
  personLineFrom,
  personRowHeight,
  SectionLabel,
  sectionLabelHeight,
} from '@/peopleList';
import { type FriendUser, imApi } from '@/service';
import { friendList, pendingFriendApplyStore } from '@/session';
import { EmptyNote, LoadState, Page, SearchBar, useListTop, VemoToast } from '@/ui';
import { AccountSearch, shownOf } from './AccountSearch';
import { NextStep } from './FoundPersonCell';

/** Finds friends while the user types, and on request everybody whom the service finds. */
export default function ContactsSearchPage() {
  const page = usePage();
  const finder = usePageState(
    () =>
      new AccountSearch({
        api: imApi,
        pending: pendingFriendApplyStore,
        toast: (message) => VemoToast.show(message, longToastMs),
      }),
  );
  const { loading, people } = useStore(finder, shownOf);
  const friends = useStore(friendList, (state) => state.friends);
  const [text, setText] = useState('');
  // Kept in state rather than in a ref, so that the page renders again once the body element
  // exists and LongList receives it.
  const [scroller, setScroller] = useState<HTMLElement | null>(null);

  const query = text.trim();
  useListTop(query, () => scroller);
  const known = useMemo(() => friendsNamed(friends, query), [friends, query]);
  const others = useMemo(() => {
    // Somebody found in both places stays in the first section alone. With known IDs 5 and 8 and
    // found IDs 8 and 9, `others` holds just 9. This also keeps the row keys, which are user IDs,
    // from clashing.
    const ids = new Set(known.map(({ id }) => id));
    return (people ?? []).filter(({ id }) => !ids.has(id));
  }, [people, known]);
  const rows = useMemo(
    () => [
      ...sectionOf('联系人', known, () => undefined),
      ...sectionOf('更多结果', others, (user) => (
        <NextStep user={user} onAsk={(wanted) => void finder.ask(wanted)} />
      )),
    ],
    [known, others, finder],
  );

  // Submitting and editing must both pass the text through `accountIn`, because `changeTo`
  // compares its argument with the query that `search` stored. If the forms differed, the result
  // would be hidden at the next edit even when the words were the same.
  const search = () => void finder.search(accountIn(text));
  const change = (text: string) => {
    setText(text);
    finder.changeTo(accountIn(text));
  };
  // Becomes false when there are rows, and then the list is drawn. An empty query gives the
  // prompt, and a query without any rows gives the note that nobody was found.
  const note = !query ? '搜索联系人' : rows.length === 0 && '未找到相关用户';
  return (
    <Page
      header={
        <SearchBar
          hint="搜索"
          value={text}
          onChange={change}
          onSubmit={search}
          isBusy={loading}
          onBack={page.back}
        />
      }
      bodyRef={setScroller}
    >
      {loading ? <LoadState /> : note ? <EmptyNote>{note}</EmptyNote> : null}
      {!loading && !note && <LongList rows={rows} scroller={scroller} />}
    </Page>
  );
}

/** By the name under which the user knows them. */
function friendsNamed(friends: readonly FriendUser[], query: string): FriendUser[] {
  // Upper and lower case count as equal. The empty query has to be caught, since every name
  // includes the empty string and the whole friend list would match.
  const wanted = query.toLowerCase();
  if (!wanted) return [];
  return friends.filter(
    ({ status, displayName }) => status !== 'black' && displayName.toLowerCase().includes(wanted),
  );
}

function sectionOf(
  title: string,
  people: readonly FriendUser[],
  endOf: (user: FriendUser) => ReactNode,
): LongListRow[] {
  // An empty section has no heading either, so the page can tell from the number of rows whether
  // anybody was found.
  if (people.length === 0) return [];
  return [
    { key: title, heightPx: sectionLabelHeight, render: () => <SectionLabel text={title} /> },
    ...people.map((user, at) => {
      // Those in the friends' section count as friends whatever their `relation` says. Others can
      // be tapped for a profile only when the service calls them friends.
      const isFriend = title === '联系人' || user.relation === 'friend';
      return {
        key: user.id,
        heightPx: personRowHeight,
        lineFromPx: at < people.length - 1 ? personLineFrom : undefined,
        render: () => (
          <PersonRow
            name={user.displayName}
            avatar={user.avatar}
            onTap={isFriend ? () => void nav.open('friend-profile', { user }) : undefined}
          >
            {endOf(user)}
          </PersonRow>
        ),
      };
    }),
  ];
}
