/*
 * Shows the readers and non-readers of a message as two panels side by side in a horizontal pager,
 * under tabs that carry the counts. The lists and counts come from a `MessageReceipts` store made
 * for the page, which starts with the counts of the route. The pager's scroll position decides
 * which tab is selected, so swiping and tapping end in the same place. A tapped person leads on to
 * a profile.
 */
import { useRef, useState } from 'react';
import { usePageState, useStore } from '@/base';
import { nav, type ParamsOf } from '@/nav';
import { LongList, PersonRow, personLineFrom, personRowHeight } from '@/peopleList';
import { FriendUser, imApi } from '@/service';
import { friendList, sessionController } from '@/session';
import { Button, EmptyNote, LoadState, Page } from '@/ui';
import css from './MessageReceiptListPage.module.css';
import { MessageReceipts, type Receiver } from './MessageReceipts';

/** Who has read a message, and who hasn't; see the route. It is light in the dark theme too. */
export default function MessageReceiptListPage(params: ParamsOf<'message-receipts'>) {
  const { msgId, groupId, readCount, unreadCount } = params;
  const receipts = usePageState(() => new MessageReceipts(msgId, imApi, { readCount, unreadCount }));
  const state = useStore(receipts, (current) => current);
  const [selected, setSelected] = useState(0);
  const pager = useRef<HTMLDivElement>(null);
  const tabs = [
    { label: `已读(${state.readCount})`, people: state.read, nobody: '暂无已读成员' },
    { label: `未读(${state.unreadCount})`, people: state.unread, nobody: '暂无未读成员' },
  ];

  // A friend's own record is preferred to the name and picture of the receipt, which serve for
  // people who aren't in the friend list.
  const open = ({ id, name, avatar }: Receiver) => {
    if (id === sessionController.myUid) return void nav.open('own-profile');
    const stranger = new FriendUser({ id, nickname: name, avatar, status: 'normal', relation: 'stranger' });
    const user = friendList.findFriend(id) ?? stranger;
    // An empty `groupId` makes `source` empty as well, so a group is named as the source just when
    // there is one.
    void nav.open('friend-profile', { user, groupId, source: groupId && 'group' });
  };
  // Moves the pager and leaves `selected` to its scroll handler, which rounds: at a width of 360,
  // an offset of 200 gives 1. While the lists are loading or have failed there is no pager, and a
  // tap does nothing.
  const select = (at: number) => {
    pager.current?.scrollTo({ left: at * pager.current.clientWidth, behavior: 'smooth' });
  };
  return (
    <div data-theme="light" className={css.page}>
      <Page title="消息接收列表" bodyClassName={css.body} background="var(--vemo-cell-bg)">
        <div className={css.tabs} role="tablist">
          {tabs.map(({ label }, at) => (
            <button
              key={at}
              type="button"
              role="tab"
              aria-selected={at === selected}
              onClick={() => select(at)}
            >
              {label}
            </button>
          ))}
        </div>
        {state.loading ? (
          <LoadState />
        ) : state.error ? (
          <div className={css.failure}>
            <p>{state.error}</p>
            <Button look="text" onClick={() => void receipts.load()}>
              重试
            </Button>
          </div>
        ) : (
          <div
            ref={pager}
            className={css.pager}
            onScroll={({ currentTarget: { scrollLeft, clientWidth } }) =>
              setSelected(Math.round(scrollLeft / clientWidth))
            }
          >
            {tabs.map(({ people, nobody }, at) => (
              <People key={nobody} people={people} nobody={nobody} isShown={at === selected} onOpen={open} />
            ))}
          </div>
        )}
      </Page>
    </div>
  );
}

interface PeopleProps {
  people: readonly Receiver[];
  nobody: string;
  /**
   * The panel off the screen stays mounted but is inert, so that focus and taps can't reach its
   * rows.
   */
  isShown: boolean;
  onOpen: (receiver: Receiver) => void;
}

function People({ people, nobody, isShown, onOpen }: PeopleProps) {
  // Kept in state and not in a ref: the element exists only after the first render, and setting it
  // renders again, which hands it to `LongList`.
  const [scroller, setScroller] = useState<HTMLElement | null>(null);
  // Of three rows the first two get a dividing line; the last has none.
  const rows = people.map((receiver, at) => ({
    key: receiver.id,
    heightPx: personRowHeight,
    lineFromPx: at < people.length - 1 ? personLineFrom : undefined,
    render: () => <PersonRow name={receiver.name} avatar={receiver.avatar} onTap={() => onOpen(receiver)} />,
  }));
  return (
    <div ref={setScroller} role="tabpanel" className={css.people} inert={!isShown}>
      {people.length > 0 ? <LongList rows={rows} scroller={scroller} /> : <EmptyNote>{nobody}</EmptyNote>}
    </div>
  );
}
