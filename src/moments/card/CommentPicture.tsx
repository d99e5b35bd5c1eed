import { textOf } from '@/base';
import { openPictures } from '@/media';
import { MediaUrl } from '@/service';
import { BrokenImageIcon, VemoCachedNetImage } from '@/ui';
import css from './MomentCard.module.css';

/** The picture that came with a comment, if there is one. */
export function CommentPicture({ image }: { image: unknown }) {
  const url = MediaUrl.resolve(textOf(image).trim());
  if (!url) return null;
  return (
    <button
      type="button"
      className={css.commentPicture}
      aria-label="图片"
      onClick={() => void openPictures({ urls: [url] })}
    >
      <VemoCachedNetImage url={url} width={72} height={72} error={<BrokenImageIcon size={28} />} />
    </button>
  );
}
