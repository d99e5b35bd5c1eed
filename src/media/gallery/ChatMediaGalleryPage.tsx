/*
 * Sorts a conversation's media, narrows it by the search text and shows it as dated sections of
 * cells. A tap previews a message, or toggles it while a selection is on; a long press opens a
 * sheet of further actions. The keys from itemKey tie this together: they identify cells, selected
 * messages and the cell to scroll to. Picture preview and forwarding draw on the whole sorted
 * list, not on the search result.
 */
import { type RefObject, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { type ChatMessage, MediaUrl } from '@/service';
import { isPending } from '@/session';
import {
  AppBarButton,
  Button,
  ChevronDownIcon,
  ImageIcon,
  Page,
  SearchField,
  shareSlots,
  VemoEmpty,
  VemoToast,
} from '@/ui';
import { chatMediaCache } from '../media';
import { openVideo } from '../player/openVideo';
import { ImagePreviewMoreSheet } from '../viewer/ImagePreviewMoreSheet';
import { openPictures } from '../viewer/openPictures';
import css from './ChatMediaGalleryPage.module.css';
import { MediaCell } from './MediaCell';
import { buildSections, itemKey, searchMedia, sortMedia } from './mediaSections';

interface ChatMediaGalleryPageProps {
  messages: readonly ChatMessage[];
  initialMessage?: ChatMessage;
  excludeConversationId?: string;
}

/** The pictures and videos of a conversation, to look through, search and forward. */
export default function ChatMediaGalleryPage(props: ChatMediaGalleryPageProps) {
  const { messages, initialMessage, excludeConversationId } = props;
  const body = useRef<HTMLDivElement>(null);
  const [text, setText] = useState('');
  // Null while nothing is being selected; an empty set means that selecting has begun with nothing
  // chosen yet.
  const [selected, setSelected] = useState<ReadonlySet<string> | null>(null);
  const sorted = useMemo(() => sortMedia(messages), [messages]);
  const query = text.trim().toLowerCase();
  const sections = buildSections(searchMedia(sorted, query), new Date());
  // Depends on the array itself: a caller that builds a new array on each render would repeat both
  // calls each time.
  useEffect(() => {
    void chatMediaCache.precacheMessages(messages, 40);
    chatMediaCache.warmMessages(messages, 80);
  }, [messages]);
  useScrollTo(body, initialMessage && itemKey(initialMessage));

  const preview = async (message: ChatMessage) => {
    if (message.isVideo) return openVideo({ url: message.mediaUrl, cover: message.mediaThumbUrl });
    if (!message.isImage) return;
    // Videos are left out, so the index counts pictures alone. indexOf compares objects, which
    // works because sorting and filtering pass on the same messages.
    const pictures = sorted.filter(({ isImage }) => isImage);
    await openPictures({
      urls: pictures.map(({ mediaUrl }) => MediaUrl.resolve(mediaUrl)),
      initialIndex: pictures.indexOf(message),
      imageMessages: pictures,
      chatMediaMessages: messages,
      excludeConversationId,
    });
  };

  const toggle = (message: ChatMessage) => {
    const key = itemKey(message);
    setSelected((keys) => {
      // A new set, as React skips the render when the state is still the same object. delete tells
      // whether the key was there, so a key that was not is added.
      const next = new Set(keys);
      if (!next.delete(key)) next.add(key);
      return next;
    });
  };

  const showMore = (message: ChatMessage) =>
    ImagePreviewMoreSheet.show({
      canForward: message.msgId !== '' && !isPending(message),
      message,
      excludeConversationId,
      onSave: () => VemoToast.showSnackBar('请在图片预览中保存'),
    });

  const forwardSelected = async () => {
    // Filtering the sorted list gives newest first, whatever the order of the taps, and keeps
    // chosen messages that a search hides at the moment.
    const chosen = sorted.filter((message) => selected?.has(itemKey(message)));
    if (chosen.length === 0) return;
    await shareSlots.forward({ messages: chosen, recordTitle: '聊天记录', excludeConversationId });
    // Reached once forwarding has resolved; if it fails, the selection stays.
    setSelected(null);
  };

  return (
    <Page
      title={
        <span className={css.heading}>
          图片与视频
          <ChevronDownIcon size={22} />
        </span>
      }
      bodyRef={body}
      actions={
        <AppBarButton className={css.select} onClick={() => setSelected(selected ? null : new Set())}>
          {selected ? '取消' : '选择'}
        </AppBarButton>
      }
      footer={
        selected &&
        selected.size > 0 && (
          <div className={css.bar}>
            <span>已选 {selected.size} 项</span>
            <Button onClick={forwardSelected}>转发</Button>
          </div>
        )
      }
    >
      <div className={css.search}>
        <SearchField hint="搜索图像描述/图中文字" value={text} onChange={setText} />
      </div>
      {sections.map(({ title, messages }) => (
        <section key={title}>
          <h2 className={css.title}>{title}</h2>
          <div className={css.grid}>
            {messages.map((message) => (
              <MediaCell
                key={itemKey(message)}
                message={message}
                isSelected={selected?.has(itemKey(message))}
                onTap={() => (selected ? toggle(message) : preview(message))}
                onLongPress={() => showMore(message)}
              />
            ))}
          </div>
        </section>
      ))}
      {sections.length === 0 && (
        <div className={css.empty}>
          <VemoEmpty
            icon={ImageIcon}
            title="暂无图片与视频"
            sub={query ? '没有匹配结果' : '聊天记录中的媒体会显示在这里'}
          />
        </div>
      )}
    </Page>
  );
}

/** Leads to the message that the page was opened from, before anything is painted. */
function useScrollTo(body: RefObject<HTMLDivElement | null>, key: string | undefined): void {
  useLayoutEffect(() => {
    const area = body.current;
    // The key is escaped because it may hold an address, in which a quote or backslash would break
    // the selector.
    const cell = key && area?.querySelector<HTMLElement>(`[data-media="${CSS.escape(key)}"]`);
    if (!cell || !area) return;
    const { top, bottom } = area.getBoundingClientRect();
    const at = cell.getBoundingClientRect();
    // A cell that is fully in view stays put. Otherwise it goes a fifth of the area's height below
    // the top, if there is enough to scroll: with the area's top at 100 and a height of 500, a
    // cell at 1300 scrolls by 1300 - 100 - 100 = 1100 and ends at 200.
    if (at.top < top || at.bottom > bottom) area.scrollTop += at.top - top - area.clientHeight * 0.2;
  }, [body, key]);
}
