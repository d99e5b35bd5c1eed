import { useState } from 'react';
import { nav, type ParamsOf } from '@/nav';
import { LongList, PersonRow, personLineFrom, personRowHeight } from '@/peopleList';
import { Page } from '@/ui';

/** The friends of one tag, as they were when it was opened. */
export default function TagMembersPage({ tag, friends }: ParamsOf<'tag-members'>) {
  const [scroller, setScroller] = useState<HTMLElement | null>(null);
  const rows = friends.map((friend, at) => ({
    // A friend may bear a tag twice.
    key: at,
    heightPx: personRowHeight,
    lineFromPx: at < friends.length - 1 ? personLineFrom : undefined,
    render: () => (
      <PersonRow
        name={friend.displayName}
        avatar={friend.avatar}
        onTap={() => void nav.open('friend-profile', { user: friend })}
      />
    ),
  }));
  return (
    <Page title={tag} bodyRef={setScroller}>
      <LongList rows={rows} scroller={scroller} />
    </Page>
  );
}
