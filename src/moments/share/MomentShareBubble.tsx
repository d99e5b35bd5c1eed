/*
 * Draws the card of a shared moment from the fields that the chat message carries. The resolved
 * thumb decides two things: whether the box shows a picture or the blossom, and which title
 * `titleOf` gives a moment without words.
 */
import type { BubbleProps } from '@/bubbles';
import { MediaUrl } from '@/service';
import { DiscoverPullPicture, ImageIcon, VemoCachedNetImage } from '@/ui';
import css from './MomentShareBubble.module.css';

/** A moment that was shared into the chat. */
export function MomentShareBubble({ message }: BubbleProps) {
  const { momentShareText: text, momentShareThumb, momentShareImageCount: count } = message;
  const thumb = MediaUrl.resolve(momentShareThumb);
  return (
    <span className={css.card}>
      <span className={css.top}>
        <span className={thumb ? css.picture : css.blossom}>
          {thumb ? (
            <VemoCachedNetImage url={thumb} width={52} height={52} error={<ImageIcon size={24} />} />
          ) : (
            <DiscoverPullPicture size={28} />
          )}
        </span>
        <span className={css.words}>
          <span className={css.title}>{text || titleOf(thumb, count)}</span>
          <span className={css.name}>{message.momentShareNick || '澜朵用户'}</span>
        </span>
      </span>
      <span className={css.foot}>
        <DiscoverPullPicture size={14} />
        澜朵圈
      </span>
    </span>
  );
}

/** What stands for a moment without words. */
export function titleOf(thumb: string, count: number): string {
  if (!thumb) return '分享了一条澜朵圈';
  // A moment with only a cover has a thumb but a count of 0, so counts below 2 read as one
  // picture; 4 gives '[图片] 共4张'.
  return count < 2 ? '[图片]' : `[图片] 共${count}张`;
}
