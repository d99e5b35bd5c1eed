/*
 * Shows the search within one chat and closes with the id of the message that the user taps.
 * ConversationSearch holds the text, filter and results; the page passes input to it and redraws
 * from its state. Rows come as raw JSON, and foundMessage works out names and pictures from the
 * writers gathered here.
 */
import { useRef } from 'react';
import { type JsonMap, systemClock, textOf, usePageState, useStore } from '@/base';
import { type ParamsOf, usePage } from '@/nav';
import { ChatMessage, imApi } from '@/service';
import { chatMemberCache, friendList, groupIdOf, sessionController } from '@/session';
import {
  AppBarButton,
  EmptyNote,
  EntryRow,
  PlayIcon,
  pickDay,
  SearchBar,
  TimeFmt,
  useListTop,
  VemoAvatar,
  VemoCachedNetImage,
  VemoToast,
} from '@/ui';
import { MarkedText } from '../MarkedText';
import css from './ChatContentSearchPage.module.css';
import { ConversationSearch } from './ConversationSearch';
import { kindLabel, senderAvatar, senderName, type Writers } from './foundMessage';

/**
 * These words are also the values given to search.choose, which compares some of them by text, so
 * a change of wording must be made there too. The empty string fills the third cell of the last
 * row, and the first word of each row serves as its React key and must be unique.
 */
const categories = [
  ['日期', '图片与视频', '文件'],
  ['链接', '音乐与音频', '交易'],
  ['小程序', '短视频', ''],
];

/** Finds messages of one chat; see the route. */
export default function ChatContentSearchPage(params: ParamsOf<'chat-search'>) {
  const { conversationId, title, avatar } = params;
  const page = usePage<{ msgId: string }>();
  const search = usePageState(
    () =>
      new ConversationSearch(conversationId, {
        clock: systemClock,
        api: imApi,
        members: chatMemberCache,
        toast: (message, durationMs) => VemoToast.show(message, durationMs),
        pickDay: askForDay,
      }),
  );
  const { text, label, loading, hasFailed, results, keyword, members } = useStore(search, (state) => state);
  const list = useRef<HTMLDivElement>(null);
  useListTop(results, () => list.current);
  // Trimmed like the keyword in ConversationSearch, so spaces alone still count as no search and
  // leave the categories on show.
  const isTyping = text.trim() !== '';
  const { session } = sessionController.state;
  // Without a session the id is 0. The functions in foundMessage take a sender for the user only
  // if the uid is above 0, so no row is then shown as the user's own.
  const writers: Writers = {
    me: { id: session?.id ?? 0, avatar: session?.avatar ?? '' },
    findFriend: (uid) => friendList.findFriend(uid),
    members,
    chat: { isGroup: groupIdOf(conversationId) !== '', title, avatar },
  };

  // Results win over everything else in the body. Without them the categories show while there is
  // neither text nor label, and otherwise a note, but only once loading has ended without failure.
  // Choosing 交易, for example, sets a label without asking the service, and the note reads
  // 暂无交易相关内容. After a failure the body stays empty, as the toast has told of it.
  return (
    <div className={css.page}>
      <SearchBar
        hint="搜索"
        value={text}
        onChange={(value) => search.type(value)}
        onSubmit={() => void search.submit()}
        action={
          <AppBarButton className={css.link} onClick={() => page.close()}>
            取消
          </AppBarButton>
        }
      />
      <div className={css.progress}>{loading && <div role="progressbar" aria-label="正在搜索" />}</div>
      {label && !isTyping && (
        <div className={css.filter}>
          筛选：{label}
          <button type="button" className={css.link} onClick={() => search.clear()}>
            清除
          </button>
        </div>
      )}
      <div ref={list} className={css.body}>
        {results.length > 0 ? (
          <ul>
            {results.map((row) => (
              <MessageRow
                key={textOf(row.msg_id)}
                row={row}
                keyword={keyword}
                writers={writers}
                onTap={() => page.close({ msgId: textOf(row.msg_id) })}
              />
            ))}
          </ul>
        ) : !isTyping && !label ? (
          <Categories onChoose={(category) => void search.choose(category)} />
        ) : (
          !loading && !hasFailed && <EmptyNote>{label ? `暂无${label}相关内容` : '无结果'}</EmptyNote>
        )}
      </div>
    </div>
  );
}

function askForDay(): Promise<Date | undefined> {
  const now = new Date();
  // Date carries an overflowing day into the next month: on 31 January, day 32 becomes 1 February.
  const tomorrow = new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1);
  return pickDay('按日期查找', { firstDate: new Date(2020, 0, 1), initialDate: now, lastDate: tomorrow });
}

/**
 * Empty cells become spans, which keep the place in the row but can't be tapped.
 */
function Categories({ onChoose }: { onChoose: (category: string) => void }) {
  return (
    <div className={css.categories}>
      <h2>快速搜索聊天内容</h2>
      {categories.map((cells) => (
        <div key={cells[0]} className={css.cells}>
          {cells.map((category) =>
            category ? (
              <button key={category} type="button" className={css.link} onClick={() => onChoose(category)}>
                {category}
              </button>
            ) : (
              <span key={category} />
            ),
          )}
        </div>
      ))}
    </div>
  );
}

interface MessageRowProps {
  row: JsonMap;
  /**
   * Empty when the results come from a category or a day; MarkedText then colours nothing.
   */
  keyword: string;
  writers: Writers;
  onTap: () => void;
}

/**
 * Names and avatar are read from the raw row, while kind, time and media come from the ChatMessage
 * parsed out of it. An image or video gets a thumbnail only if it has a mediaUrl.
 */
function MessageRow({ row, keyword, writers, onTap }: MessageRowProps) {
  const name = senderName(row, writers);
  const message = ChatMessage.fromJson(row);
  // Without a preview the kind stands in: an image reads [图片], and a type that kindLabel has no
  // word for appears under its own name in brackets.
  const preview = textOf(row.preview);
  return (
    <EntryRow
      avatar={<VemoAvatar name={name} avatar={senderAvatar(row, writers)} size={44} />}
      title={name}
      time={TimeFmt.full(message.createdAt).slice(0, 16)}
      detail={preview ? <MarkedText text={preview} keyword={keyword} /> : kindLabel(message.msgType)}
      longText="detail"
      picture={(message.isImage || message.isVideo) && message.mediaUrl && <Thumbnail message={message} />}
      onTap={onTap}
    />
  );
}

/**
 * The play icon tells a video from a still image, since both are drawn from mediaThumbUrl.
 */
function Thumbnail({ message }: { message: ChatMessage }) {
  return (
    <span className={css.thumbnail}>
      <VemoCachedNetImage url={message.mediaThumbUrl} width={48} height={48} />
      {message.isVideo && <PlayIcon size={20} />}
    </span>
  );
}
