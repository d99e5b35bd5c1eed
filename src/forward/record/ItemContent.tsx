/*
 * Draws what one record item says, chosen by its message type, with text as the fallback for types
 * that have no case. Pictures, videos and nested records are buttons that open the content on its
 * own. A picture is opened together with the others of the same record, which is why the whole
 * item list is passed in.
 */
import { type JsonMap, textOf } from '@/base';
import { FileMessageBubble, VemoChatLinkifyText } from '@/bubbles';
import { openPictures, openVideo } from '@/media';
import { type ChatMessage, MediaUrl } from '@/service';
import { BrokenImageIcon, PlayIcon, VemoCachedNetImage } from '@/ui';
import { ChatHistoryCard } from './ChatHistoryBubble';
import { ChatHistoryUtil } from './ChatHistoryUtil';
import css from './ItemContent.module.css';
import { openRecord } from './openRecord';

interface ItemContentProps {
  message: ChatMessage;
  /** All items of the record: its pictures are looked through together. */
  items: readonly JsonMap[];
  /** Pictures stay small beside an avatar, and are as wide as the page without one. */
  isSmall: boolean;
}

export function ItemContent({ message, items, isSmall }: ItemContentProps) {
  const { msgType, mediaUrl, mediaThumbUrl, content, durationSec } = message;
  const size = isSmall ? css.small : css.wide;
  switch (msgType) {
    case 'image':
      // An address that resolves to nothing gets a label instead of a button; openPicture leaves
      // such pictures out of its list as well.
      if (!MediaUrl.resolve(mediaUrl)) return <p className={css.muted}>[图片]</p>;
      return (
        <button
          type="button"
          className={`${css.picture} ${size}`}
          aria-label="图片"
          onClick={() => void openPicture(message, items)}
        >
          <VemoCachedNetImage
            url={mediaUrl}
            fit="contain"
            placeholder={<span className={css.waiting} />}
            error={<BrokenImageIcon size={48} />}
          />
        </button>
      );
    case 'video':
      return (
        <button
          type="button"
          className={`${css.video} ${size}`}
          aria-label="视频"
          onClick={() => void openVideo({ url: mediaUrl, cover: mediaThumbUrl })}
        >
          <VemoCachedNetImage url={mediaThumbUrl} width="100%" height="100%" />
          <PlayIcon size={48} color="#ffffffb3" />
        </button>
      );
    case 'file':
      return (
        <FileMessageBubble
          name={message.fileName}
          size={message.fileSize}
          ext={textOf(content.ext)}
          outgoing={false}
        />
      );
    // The comparison gives false for a length of zero, which React doesn't render; the bare number
    // would appear as a 0.
    case 'voice':
      return <p className={css.text}>[语音] {durationSec > 0 && `${durationSec}"`}</p>;
    // The nested page keeps the avatar setting of this one. It gets no message, so its actions
    // have to build one from the title and items.
    case 'chat_history':
      return (
        <button type="button" onClick={() => void openRecord(content, { showAvatars: isSmall })}>
          <ChatHistoryCard record={content} />
        </button>
      );
    // A message with blank text still shows something, namely its preview text in the muted style.
    default: {
      const text = message.text.trim();
      if (!text) return <p className={css.muted}>{message.previewText}</p>;
      return (
        <VemoChatLinkifyText
          text={text}
          className={css.text}
          linkClassName={css.link}
          linkify
          detectPhoneEmail
        />
      );
    }
  }
}

async function openPicture({ mediaUrl }: ChatMessage, items: readonly JsonMap[]): Promise<void> {
  // The address is resolved on both sides, here and in the lookup below, because indexOf needs
  // identical strings. With a text, picture a, a voice note and picture b, a tap on b gives the
  // list a, b and the index 1. If the same picture occurs twice, the first one is opened, and one
  // that isn't found starts the list at 0.
  const urls = items
    .map(ChatHistoryUtil.messageFromItem)
    .filter(({ isImage }) => isImage)
    .map((picture) => MediaUrl.resolve(picture.mediaUrl))
    .filter(Boolean);
  await openPictures({ urls, initialIndex: Math.max(0, urls.indexOf(MediaUrl.resolve(mediaUrl))) });
}
