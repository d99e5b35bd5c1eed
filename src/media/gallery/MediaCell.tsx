/*
 * Draws one message as a button with its thumbnail, or with an icon when there is none or it fails
 * to load. The picture is mounted once the cell has come near the screen and stays from then on.
 * The data-media attribute carries the key by which the gallery page finds the cell to scroll to.
 */
import { type ChatMessage, MediaUrl } from '@/service';
import { BrokenImageIcon, CheckIcon, ImageIcon, useLongPress, VemoCachedNetImage, VideoIcon } from '@/ui';
import css from './ChatMediaGalleryPage.module.css';
import { itemKey } from './mediaSections';
import { useHasBeenNear } from './useHasBeenNear';

interface MediaCellProps {
  message: ChatMessage;
  /** Undefined while nothing is being selected. */
  isSelected?: boolean;
  onTap: () => void;
  onLongPress: () => void;
}

export function MediaCell({ message, isSelected, onTap, onLongPress }: MediaCellProps) {
  const [cell, isNear] = useHasBeenNear<HTMLButtonElement>();
  const press = useLongPress(onLongPress);
  const { isVideo } = message;
  // A picture serves as its own thumbnail; a video brings a separate one.
  const thumb = MediaUrl.resolve(message.isImage ? message.mediaUrl : message.mediaThumbUrl);
  // A video keeps its own icon in both cases. For a picture, the broken icon means that its
  // address did not load, the plain one that it has no address.
  const Missing = isVideo ? VideoIcon : thumb ? BrokenImageIcon : ImageIcon;
  const missing = <Missing size={28} className={css.missing} />;
  return (
    <button
      ref={cell}
      type="button"
      className={css.cell}
      data-media={itemKey(message)}
      aria-label={isVideo ? '视频' : '图片'}
      aria-pressed={isSelected}
      onClick={onTap}
      {...press}
    >
      {!thumb && missing}
      {thumb && isNear && <VemoCachedNetImage url={thumb} width="100%" height="100%" error={missing} />}
      {isVideo && (
        <svg className={css.play} viewBox="0 0 48 48" aria-hidden="true">
          <path d="M24 4a20 20 0 1 0 0 40 20 20 0 0 0 0-40Zm-4 29V15l12 9Z" fill="currentColor" />
        </svg>
      )}
      {isSelected !== undefined && (
        <span className={isSelected ? css.marked : css.mark}>{isSelected && <CheckIcon size={14} />}</span>
      )}
    </button>
  );
}
