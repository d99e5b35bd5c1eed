/*
 * Draws a quoted message as a heading over either a picture or up to three lines of text. The
 * quote is a loose map, so its fields are read as text and blank ones have fallbacks.
 */
import { type JsonMap, textOf } from '@/base';
import { MediaUrl } from '@/service';
import { BrokenImageIcon, PlayIcon, QuoteMarkIcon, TimeFmt, VemoCachedNetImage } from '@/ui';
import { VemoChatLinkifyText } from '../text/VemoChatLinkifyText';
import css from './QuoteBlock.module.css';

interface QuoteBlockProps {
  quote: JsonMap;
  /** Who wrote it. */
  name: string;
  onOpen?: (msgId: string) => void;
}

/** The message that a text answers, as it was when it was quoted. */
export function QuoteBlock({ quote, name, onOpen }: QuoteBlockProps) {
  const read = (key: string) => textOf(quote[key]).trim();
  const msgId = read('msg_id');
  const kind = read('msg_type');
  const text = read('text');
  // Empty parts are dropped before joining, so a missing name or time leaves no stray space.
  const heading = [name, TimeFmt.quoteMeta(textOf(quote.created_at))].filter(Boolean).join(' ');
  // The placeholder text counts as much as the type: a quote that holds only '[视频]' is still
  // treated as a video.
  const isVideo = kind === 'video' || text === '[视频]';
  const isPicture = isVideo || kind === 'image' || text === '[图片]';
  // The thumbnail goes before the full address. If neither resolves, the block falls back to the
  // text.
  const picture = isPicture ? MediaUrl.resolve(read('thumb') || read('url')) : '';
  const content = (
    <>
      <span className={css.heading}>
        <QuoteMarkIcon size={13} />
        <span>{heading || '引用消息'}</span>
      </span>
      {picture ? (
        <span className={css.picture}>
          <VemoCachedNetImage url={picture} width={72} height={72} error={<BrokenImageIcon size={28} />} />
          {isVideo && <PlayIcon size={28} className={css.play} />}
        </span>
      ) : (
        <VemoChatLinkifyText className={css.text} text={text || '[消息]'} maxLines={3} />
      )}
    </>
  );
  // Without an id there is no message to lead to, so the block isn't a button.
  if (!msgId || !onOpen) return <div className={css.quote}>{content}</div>;
  return (
    <button type="button" className={css.quote} onClick={() => onOpen(msgId)}>
      {content}
    </button>
  );
}
