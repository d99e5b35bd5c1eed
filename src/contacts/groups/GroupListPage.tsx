import { useMemo, useState } from 'react';
import { useStore } from '@/base';
import { type ParamsOf, usePage } from '@/nav';
import { LongList } from '@/peopleList';
import type { GroupInfo } from '@/service';
import { chatOpen, conversationList, groupList } from '@/session';
import {
  AppBarButton,
  EmptyNote,
  GroupAvatar,
  NoRows,
  Page,
  SearchBar,
  SearchIcon,
  useListTop,
  useWork,
} from '@/ui';
import css from './GroupListPage.module.css';
import { type GroupFilter, groupFilters, listedGroups } from './listedGroups';

/** The user's groups, by role and name; see the route. */
export default function GroupListPage({ groups: given }: ParamsOf<'group-list'>) {
  const page = usePage();
  // A page that was opened before the groups had come takes them when they do.
  const groups = useStore(groupList, (state) => (given.length > 0 ? given : state.groups));
  const isKnown = useStore(groupList, (state) => state.isGroupListKnown);
  const [isRetrying, retry] = useWork();
  const conversations = useStore(conversationList, (state) => state.conversations);
  const [filter, setFilter] = useState<GroupFilter>('全部');
  /** Undefined while the search field is closed. */
  const [query, setQuery] = useState<string>();
  const [scroller, setScroller] = useState<HTMLElement | null>(null);
  useListTop(`${filter} ${query?.trim() ?? ''}`, () => scroller);
  const listed = useMemo(
    () => listedGroups(groups, conversations, filter, query ?? ''),
    [groups, conversations, filter, query],
  );
  const rows = listed.map((group, at) => ({
    key: group.groupId,
    heightPx: 68,
    lineFromPx: at < listed.length - 1 ? 76 : undefined,
    render: () => <GroupRow group={group} />,
  }));
  const isUnknown = groups.length === 0 && !isKnown;
  return (
    <Page
      title="群聊"
      actions={
        <AppBarButton aria-label="搜索" onClick={() => setQuery('')}>
          <SearchIcon size={22} />
        </AppBarButton>
      }
      header={
        query !== undefined && (
          <SearchBar
            hint="搜索群聊"
            value={query}
            onChange={setQuery}
            onBack={page.back}
            action={<AppBarButton onClick={() => setQuery(undefined)}>取消</AppBarButton>}
          />
        )
      }
      bodyRef={setScroller}
    >
      <div className={css.filters}>
        {groupFilters.map((name) => (
          <button key={name} type="button" aria-pressed={name === filter} onClick={() => setFilter(name)}>
            {name}
          </button>
        ))}
      </div>
      <LongList rows={rows} scroller={scroller} />
      {listed.length > 0 ? (
        <p className={css.footer}>{listed.length}个群聊</p>
      ) : (
        <NoRows
          isLoading={isUnknown && (isKnown === undefined || isRetrying)}
          hasFailed={isUnknown}
          retry={() => void retry(() => groupList.refresh())}
        >
          <EmptyNote>暂无群聊</EmptyNote>
        </NoRows>
      )}
    </Page>
  );
}

function GroupRow({ group }: { group: GroupInfo }) {
  const { groupId, name, avatar, role, memberCount, members } = group;
  return (
    <button
      type="button"
      className={css.row}
      onClick={() => void chatOpen.openGroup(groupId, name, { groupAvatar: avatar, replace: true })}
    >
      <span className={css.avatar}>
        <GroupAvatar name={name} avatar={avatar} size={48} />
        {role === 'owner' && <i>创</i>}
      </span>
      <span className={css.name}>
        {name}
        <small>({memberCount || members.length}人)</small>
      </span>
    </button>
  );
}
