/*
 * Draws the inside of a favourite's card by its kind, and the footer below it. The two kinds of
 * cards differ in how they show a file, so `CardBody` takes that part as a component and draws the
 * rest itself. Texts of messages pass through `inCard`, which cuts long ones before they are
 * rendered.
 */
import type { ComponentType } from 'react';
import { BrokenImageIcon, ImageIcon, PlayIcon, VemoCachedNetImage, VoiceIcon } from '@/ui';
import { ChatHistoryUtil } from '../record/ChatHistoryUtil';
import css from './cards.module.css';
import {
  captionOf,
  contentOf,
  coverUrlOf,
  dateLabelOf,
  type Favorite,
  inCard,
  kindOf,
  mediaUrlOf,
  sourceOf,
  textOfFavorite,
} from './favorite';

// What the cards of the favourites page and of the picker have in common.

interface CardBodyProps {
  item: Favorite;
  FileBody: ComponentType<{ item: Favorite }>;
}

export function CardBody({ item, FileBody }: CardBodyProps) {
  switch (kindOf(item)) {
    case 'image':
    case 'video':
      return <MediaBody item={item} />;
    case 'file':
      return <FileBody item={item} />;
    case 'voice':
      return <VoiceBody item={item} />;
    case 'chat_history':
      return <RecordBody item={item} />;
    // Also takes kinds without a case of their own, such as a location or a link, unless the
    // caller has handled them before.
    default:
      return <span className={`${css.text} ${css.six}`}>{inCard(textOfFavorite(item)) || '[文本]'}</span>;
  }
}

/**
 * The picture of a video is its cover, not its own address. Without a cover the play sign stands
 * alone, while an image without an address gets an icon. An address that fails to load shows the
 * broken picture instead.
 */
function MediaBody({ item }: { item: Favorite }) {
  const caption = captionOf(item);
  const isVideo = kindOf(item) === 'video';
  const url = isVideo ? coverUrlOf(item) : mediaUrlOf(item);
  return (
    <>
      <span className={css.thumb}>
        {url ? (
          <VemoCachedNetImage url={url} width={88} height={88} error={<BrokenImageIcon size={28} />} />
        ) : (
          !isVideo && <ImageIcon size={28} />
        )}
        {isVideo && (
          <span className={css.play}>
            <PlayIcon size={18} />
          </span>
        )}
      </span>
      {caption && <span className={`${css.text} ${css.three}`}>{inCard(caption)}</span>}
    </>
  );
}

function VoiceBody({ item }: { item: Favorite }) {
  return (
    <span className={css.line}>
      <span className={css.tile}>
        <VoiceIcon color="var(--vemo-brand)" />
      </span>
      <span className={`${css.text} ${css.two}`}>{inCard(textOfFavorite(item)) || '语音'}</span>
    </span>
  );
}

/**
 * Previews at most the first four messages: of a record of ten, six are left out.
 */
function RecordBody({ item }: { item: Favorite }) {
  const record = contentOf(item);
  return (
    <>
      <span className={css.recordTitle}>{ChatHistoryUtil.titleOf(record)}</span>
      {ChatHistoryUtil.parseItems(record.items)
        .slice(0, 4)
        .map((one, index) => (
          <span key={index} className={css.recordLine}>
            {ChatHistoryUtil.previewLine(one)}
          </span>
        ))}
    </>
  );
}

/** Where it comes from, and since when it has been kept. */
export function Footer({ item }: { item: Favorite }) {
  // Empty when the favourite has no time; the `time` element is then left out.
  const date = dateLabelOf(item);
  return (
    <span className={css.footer}>
      <span>{sourceOf(item)}</span>
      {date && <time>{date}</time>}
    </span>
  );
}
