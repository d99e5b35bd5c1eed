import { VemoCachedNetImage } from '@/ui';
import css from './MomentCoverPicture.module.css';

/** The picture over somebody's moments, as large as the box around it. Without an address it is the default one. */
export function MomentCoverPicture({ url }: { url: string }) {
  const standIn = <DefaultCover />;
  if (!url) return standIn;
  return <VemoCachedNetImage url={url} width="100%" height="100%" placeholder={standIn} error={standIn} />;
}

/** Hills in the haze. */
function DefaultCover() {
  return (
    <svg
      className={css.default}
      viewBox="0 0 390 270"
      preserveAspectRatio="xMidYMax slice"
      aria-hidden="true"
    >
      <circle cx="282" cy="92" r="26" fill="#fff" opacity=".5" />
      <path d="M0 178Q60 118 112 150T214 126T318 148T390 122V270H0Z" fill="#8fb0bf" opacity=".55" />
      <path d="M0 206Q74 156 138 186T262 172T390 176V270H0Z" fill="#557685" opacity=".7" />
      <path d="M0 236Q96 196 184 222T390 210V270H0Z" fill="#34505c" />
    </svg>
  );
}
