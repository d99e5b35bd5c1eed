import { memo, useCallback, useMemo, useState } from 'react';
import { longToastMs, useStore } from '@/base';
import { usePage } from '@/nav';
import { LetteredList } from '@/peopleList';
import type { FriendUser } from '@/service';
import { AppBar, AppBarButton, SearchField, Tick, VemoAvatar, VemoToast } from '@/ui';
import { ContactPick, type ContactPickRules } from './ContactPick';
import css from './FriendSelectContactPage.module.css';

/** Chooses several people; see the route. */
export default function FriendSelectContactPage(rules: ContactPickRules) {
  const page = usePage<number[]>();
  const [pick] = useState(() => new ContactPick(rules, (message) => VemoToast.show(message, longToastMs)));
  const { chosen } = useStore(pick, (state) => state);
  return (
    <div className={css.page}>
      <AppBar
        title={rules.title}
        leading={<AppBarButton onClick={() => page.close()}>取消</AppBarButton>}
        actions={
          <AppBarButton
            className={css.finish}
            disabled={chosen.length === 0}
            onClick={() => page.close([...chosen])}
          >
            {chosen.length > 0 ? `完成(${chosen.length})` : '完成'}
          </AppBarButton>
        }
      />
      <SearchBar pick={pick} />
      {rules.showSelectAll && rules.maxSelect > 1 && <SelectAllRow pick={pick} />}
      <People pick={pick} />
    </div>
  );
}

function SearchBar({ pick }: { pick: ContactPick }) {
  const chosen = useStore(pick, (state) => state.chosen);
  const [text, setText] = useState('');
  const byId = useMemo(() => new Map(pick.rules.friends.map((friend) => [friend.id, friend])), [pick]);
  return (
    <div className={css.search}>
      {chosen.length > 0 && (
        <div className={css.chosen} data-many={chosen.length > 4 || undefined}>
          {chosen.map((id) => {
            const { displayName, avatar } = byId.get(id)!;
            return (
              <button
                key={id}
                type="button"
                aria-label={`移除 ${displayName}`}
                onClick={() => pick.toggle(id)}
              >
                <VemoAvatar name={displayName} avatar={avatar} size={36} />
              </button>
            );
          })}
        </div>
      )}
      <SearchField
        className={css.field}
        hint="搜索"
        value={text}
        onChange={(text) => {
          setText(text);
          pick.search(text);
        }}
      />
    </div>
  );
}

function SelectAllRow({ pick }: { pick: ContactPick }) {
  useStore(pick, (state) => state);
  const { length } = pick.selectable;
  return (
    <button
      type="button"
      className={`${css.row} ${css.all}`}
      disabled={length === 0}
      onClick={() => pick.toggleAll()}
    >
      <Tick isOn={pick.isAllChosen} />
      <span className={css.name}>{pick.isAllChosen ? '取消全选' : '全选'}</span>
      {length > 0 && <span className={css.note}>{length}</span>}
    </button>
  );
}

const idOf = ({ id }: FriendUser) => id;

function People({ pick }: { pick: ContactPick }) {
  const { sections, query } = useStore(pick, (state) => state);
  const render = useCallback((friend: FriendUser) => <PersonRow pick={pick} friend={friend} />, [pick]);
  return (
    <LetteredList
      sections={sections}
      keyOf={idOf}
      render={render}
      lineFromPx={102}
      query={query}
      nobody="暂无可选联系人"
      hasIndex={!query}
    />
  );
}

const PersonRow = memo(({ pick, friend }: { pick: ContactPick; friend: FriendUser }) => {
  const { id, displayName, avatar } = friend;
  const isChosen = useStore(pick, (state) => state.chosen.includes(id));
  const hasJoined = pick.hasJoined(id);
  return (
    <button
      type="button"
      className={css.row}
      aria-pressed={isChosen || hasJoined}
      disabled={hasJoined}
      onClick={() => pick.toggle(id)}
    >
      <Tick isOn={isChosen || hasJoined} />
      <VemoAvatar name={displayName} avatar={avatar} size={40} />
      <span className={css.name}>{displayName}</span>
      {hasJoined && <span className={css.note}>{pick.rules.joinedLabel ?? '已加入'}</span>}
    </button>
  );
});
