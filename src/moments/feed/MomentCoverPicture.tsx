import { ImageIcon, VemoCachedNetImage } from '@/ui';
import css from './MomentCoverPicture.module.css';

/** The picture over somebody's moments, as large as the box around it. Without an address it is the default one. */
export function MomentCoverPicture({ url }: { url: string }) {
  const standIn = (
    <span className={css.default}>
      <ImageIcon size={72} color="#ffffff59" />
    </span>
  );
  if (!url) return standIn;
  return <VemoCachedNetImage url={url} width="100%" height="100%" placeholder={standIn} error={standIn} />;
}
