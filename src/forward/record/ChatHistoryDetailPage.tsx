/*
 * Shows the items of a record as a long list, under a heading with the title and perhaps a date.
 * Each row turns its raw item into a message, lets ItemContent draw it and adds sender and time as
 * showAvatars and showTimes ask. The button in the bar offers actions for the record as a whole.
 */
import { useMemo, useState } from 'react';
import { type JsonMap, textOf } from '@/base';
import type { ParamsOf } from '@/nav';
import { LongList } from '@/peopleList';
import { AppBarButton, MoreIcon, Page, VemoAvatar } from '@/ui';
import { knownAvatar } from './buildMergeContent';
import css from './ChatHistoryDetailPage.module.css';
import { ChatHistoryUtil } from './ChatHistoryUtil';
import { ItemContent } from './ItemContent';
import { showRecordActions } from './showRecordActions';

const usualHeightPx = 72;

/** The messages of a chat-history record, to read; see the route. */
export default function ChatHistoryDetailPage(record: ParamsOf<'chat-history'>) {
  const { title, items, showAvatars, showTimes } = record;
  // Empty as well when no item has a readable time, and then the heading is the title alone.
  const date = showTimes ? ChatHistoryUtil.headerDate(items) : '';
  // State rather than a ref: the element exists only after the first render, and setting it
  // renders again so that the list receives it.
  const [scroller, setScroller] = useState<HTMLElement | null>(null);
  // The position serves as the key because items written by hand may lack a msg_id or repeat one.
  // The rows are built anew only when the record is another object.
  const rows = useMemo(
    () =>
      record.items.map((item, index) => ({
        key: index,
        heightPx: usualHeightPx,
        render: () => (
          <article className={`${css.item} ${index > 0 ? css.lined : ''}`}>
            <Item item={item} record={record} />
          </article>
        ),
      })),
    [record],
  );
  return (
    <Page
      bodyRef={setScroller}
      title={
        <span className={css.heading}>
          <span>{title}</span>
          {date && <small>{date}</small>}
        </span>
      }
      actions={
        <AppBarButton aria-label="更多" onClick={() => void showRecordActions(record)}>
          <MoreIcon />
        </AppBarButton>
      }
    >
      <div className={showAvatars ? css.withAvatars : css.list}>
        <LongList rows={rows} scroller={scroller} isMeasured />
      </div>
    </Page>
  );
}

function Item({ item, record }: { item: JsonMap; record: ParamsOf<'chat-history'> }) {
  const { items, showAvatars, showTimes } = record;
  const message = ChatHistoryUtil.messageFromItem(item);
  // A time that can't be read gives an empty text, and the time element is then left out.
  const time = showTimes ? ChatHistoryUtil.detailTime(message.createdAt) : '';
  const content = <ItemContent message={message} items={items} isSmall={showAvatars} />;
  if (!showAvatars)
    return (
      <>
        {time && <time className={css.timeAlone}>{time}</time>}
        {content}
      </>
    );
  // A friend's remark comes before the name in the record. For the picture it is the other way
  // round: the record's own avatar wins, and the directory only fills in for a blank one.
  const name = ChatHistoryUtil.senderName(item);
  return (
    <div className={css.row}>
      <VemoAvatar
        name={name}
        avatar={textOf(item.from_avatar).trim() || knownAvatar(message.fromUid)}
        size={40}
      />
      <div className={css.said}>
        <div className={css.sender}>
          <span>{name}</span>
          {time && <time>{time}</time>}
        </div>
        {content}
      </div>
    </div>
  );
}
