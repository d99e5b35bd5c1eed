/*
 * Lists the members of a group by letter, narrowed by a search, and hands over the id of the one
 * tapped. The sections are worked out again when the members, the hidden ids or the query change.
 * A pick goes to onPicked if there is one, otherwise it closes the page as its result.
 */
import { useCallback, useMemo, useState } from 'react';
import type { JsonMap } from '@/base';
import { usePage } from '@/nav';
import { groupByLetter, LetteredList, PersonRow } from '@/peopleList';
import { AppBar, AppBarButton, SearchField } from '@/ui';
import { memberAvatar, memberName, memberUid } from '../members';
import css from './GroupMemberPickPage.module.css';

interface GroupMemberPickPageProps {
  members: readonly JsonMap[];
  title: string;
  /** Are not listed. */
  hiddenIds: ReadonlySet<number>;
  /** Takes the pick in place of the opener; the page stays open. */
  onPicked?: (uids: readonly number[]) => void;
}

/** Chooses one member of a group. Gives a list with the one id. */
export function GroupMemberPickPage({ members, title, hiddenIds, onPicked }: GroupMemberPickPageProps) {
  const page = usePage<readonly number[]>();
  const [query, setQuery] = useState('');
  const wanted = query.trim().toLowerCase();
  // Depends on the identity of members and hiddenIds, so an opener that builds a new Set on each
  // render would have the list filtered and grouped each time.
  const sections = useMemo(() => {
    const candidates = members.filter((member) => {
      const uid = memberUid(member);
      // Members without a usable id come out as 0 and are dropped, since they couldn't be picked.
      // An empty query is included in every name, so it keeps everybody else.
      return uid > 0 && !hiddenIds.has(uid) && memberName(member).toLowerCase().includes(wanted);
    });
    return groupByLetter(candidates, memberName);
  }, [members, hiddenIds, wanted]);
  const pick = onPicked ?? page.close;
  const render = useCallback(
    (member: JsonMap) => (
      <PersonRow
        name={memberName(member)}
        avatar={memberAvatar(member)}
        onTap={() => pick([memberUid(member)])}
      />
    ),
    [pick],
  );
  return (
    <div className={css.page}>
      <AppBar title={title} leading={<AppBarButton onClick={() => page.close()}>取消</AppBarButton>} />
      <SearchField className={css.search} hint="搜索" value={query} onChange={setQuery} />
      <LetteredList
        sections={sections}
        keyOf={memberUid}
        render={render}
        lineFromPx={68}
        query={wanted}
        nobody="暂无可选成员"
        hasIndex={!wanted}
      />
    </div>
  );
}
