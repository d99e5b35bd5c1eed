/*
 * Shows received and sent friend requests in a recent and an older section, with a button that
 * accepts all that still wait. One NewFriends holds the data and does the work, and this page
 * supplies its services, the toast and the confirming dialog. Once there are requests, they stay
 * on screen during a reload or after a failed one. The empty note and the retry belong to the case
 * without any.
 */
import { useState } from 'react';
import { longToastMs, systemClock, usePageState, useStore } from '@/base';
import { nav, TapShield } from '@/nav';
import { imApi } from '@/service';
import { friendList, friendRequests, imClient, pendingFriendApplyStore, sessionController } from '@/session';
import { AppBarButton, EmptyNote, NoRows, Page, showVemoConfirmDialog, VemoToast } from '@/ui';
import { ApplyRow } from './ApplyRow';
import { NewFriends } from './NewFriends';
import css from './NewFriendsPage.module.css';
import { ReloadableList } from './ReloadableList';
import { SearchBox } from './SearchBox';

export default function NewFriendsPage() {
  const news = usePageState(
    () =>
      new NewFriends({
        clock: systemClock,
        api: imApi,
        im: imClient,
        session: sessionController,
        friends: friendList,
        requests: friendRequests,
        pending: pendingFriendApplyStore,
        toast: (message) => VemoToast.show(message, longToastMs),
        // `acceptAll` waits for this answer before it accepts anything.
        confirmAll: (count) =>
          showVemoConfirmDialog({
            title: '全部通过',
            message: `将通过当前 ${count} 条好友申请，是否继续？`,
            confirmLabel: '全部通过',
            confirmColor: 'var(--vemo-brand)',
          }),
      }),
  );
  // Takes the whole state, so that `news.waiting`, which isn't part of it, is worked out again
  // after each change.
  const { loading, hasFailed, applies, acceptingAll } = useStore(news, (state) => state);
  return (
    <Page
      title="新的朋友"
      bodyClassName={css.body}
      actions={
        <AppBarButton
          disabled={acceptingAll || news.waiting.length === 0}
          onClick={() => void news.acceptAll()}
        >
          {acceptingAll ? '处理中…' : '全部通过'}
        </AppBarButton>
      }
    >
      <ReloadableList isLoading={loading} onReload={() => news.load()}>
        <SearchBox onTap={() => void nav.open('add-friend')} />
        {applies.length > 0 ? (
          <Sections news={news} />
        ) : (
          <NoRows isLoading={loading} hasFailed={hasFailed} retry={() => void news.load()}>
            <EmptyNote>暂无新的朋友</EmptyNote>
          </NoRows>
        )}
      </ReloadableList>
    </Page>
  );
}

function Sections({ news }: { news: NewFriends }) {
  const applies = useStore(news, (state) => state.applies);
  // The IDs in their order, as one string, make it cheap to see that rows were added, removed or
  // moved.
  const order = applies.map(({ id }) => id).join();
  const [last, setLast] = useState({ order, moves: 0 });
  // Setting state while rendering makes React render again at once with the new value, and the
  // comparison keeps this from looping. If 'a,b' becomes 'c,a,b', `moves` goes from 0 to 1 and a
  // TapShield appears. Each further change gives it a new key and so mounts a fresh one. The first
  // order leaves `moves` at 0, without a shield.
  if (order !== last.order) setLast({ order, moves: last.moves + 1 });
  // Read once per render, so both filters and all rows use the same moment and each request falls
  // into exactly one section.
  const nowMs = systemClock.now();
  const sections = [
    { title: '近三天', rows: applies.filter((apply) => apply.isRecent(nowMs)) },
    { title: '三天前', rows: applies.filter((apply) => !apply.isRecent(nowMs)) },
  ];
  return (
    <div className={css.sections}>
      {sections.map(
        ({ title, rows }) =>
          rows.length > 0 && (
            <section key={title} className={css.section}>
              <h2>{title}</h2>
              {rows.map((apply) => (
                <ApplyRow key={apply.id} apply={apply} news={news} nowMs={nowMs} />
              ))}
            </section>
          ),
      )}
      {last.moves > 0 && <TapShield key={last.moves} />}
    </div>
  );
}
