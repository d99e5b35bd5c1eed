/*
 * Lets the user tick chats among the home's conversations, the recent forward targets and, by
 * searching, the whole catalog. One `TargetPick` is shared by the search field, the strip and the
 * list, so a tick in one place shows in the others. Finishing closes the page with the chosen
 * targets, cancelling with nothing. The contacts page works on a widened copy, whose result is
 * merged back here.
 */
import { useState } from 'react';
import { useStore } from '@/base';
import { nav, usePage } from '@/nav';
import { AppBar, AppBarButton, Tick } from '@/ui';
import { ForwardContactsPickerPage } from './ForwardContactsPickerPage';
import { forwardRecentStore } from './ForwardRecentStore';
import type { ForwardTarget } from './ForwardTarget';
import css from './ForwardTargetPickerPage.module.css';
import { TargetAvatar } from './TargetAvatar';
import { TargetList } from './TargetList';
import { TargetPick } from './TargetPick';
import { TargetSearch } from './TargetSearch';

/** Chooses chats to send to; see the route. */
export default function ForwardTargetPickerPage({
  excludeConversationId,
}: {
  excludeConversationId?: string;
}) {
  const page = usePage<readonly ForwardTarget[]>();
  // Built once, because the catalog and the offered chats are a snapshot: a new pick on a later
  // render would lose the choice.
  const [pick] = useState(() => TargetPick.of(excludeConversationId));
  const { length } = useStore(pick, (state) => state.chosen);

  const openContacts = async () => {
    const chosen = await nav.show<readonly string[]>('page', () => (
      <ForwardContactsPickerPage pick={pick.widen()} />
    ));
    // Undefined means that the user went back, and the choice stays. Otherwise the keys replace it
    // whole, which loses nothing because the copy started from the current choice and the user
    // could only untick on purpose.
    if (chosen) pick.choose(chosen);
  };

  return (
    <div className={css.page}>
      <AppBar
        title="转发到"
        leading={<AppBarButton onClick={() => page.close()}>取消</AppBarButton>}
        actions={
          <AppBarButton
            className={css.finish}
            disabled={length === 0}
            onClick={() => page.close(pick.chosenTargets)}
          >
            {length > 0 ? `完成(${length})` : '完成'}
          </AppBarButton>
        }
      />
      <TargetSearch pick={pick} />
      <TargetList pick={pick} nobody="没有找到聊天">
        <RecentStrip pick={pick} />
        <div className={css.caption}>
          <h2>最近聊天</h2>
          <button type="button" onClick={openContacts}>
            从通讯录选择
          </button>
        </div>
      </TargetList>
    </div>
  );
}

function RecentStrip({ pick }: { pick: TargetPick }) {
  const { query, chosen } = useStore(pick, (state) => state);
  // Keys are looked up in this pick's catalog, so chats that are gone drop out. Loaded once, the
  // strip holds still while the page is open.
  const [recent] = useState(() => forwardRecentStore.load().flatMap((key) => pick.catalog.get(key) ?? []));
  // Hidden during a search, when the list below already covers the whole catalog. The return has
  // to stay after the hooks, which React needs in the same order on each render.
  if (query || recent.length === 0) return null;
  return (
    <>
      <div className={css.caption}>
        <h2>最近转发</h2>
      </div>
      <div className={css.strip}>
        {recent.map((target) => {
          const isChosen = chosen.includes(target.key);
          return (
            <button
              key={target.key}
              type="button"
              className={css.recent}
              aria-pressed={isChosen}
              onClick={() => pick.toggle(target.key)}
            >
              <TargetAvatar target={target} size={48} />
              <Tick isOn={isChosen} size={20} />
              <span className={css.name}>{target.title}</span>
            </button>
          );
        })}
      </div>
    </>
  );
}
