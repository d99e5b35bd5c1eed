/*
 * Three stateless rows of a profile: a title with a value, an icon with a label, and a strip of
 * small pictures. Each is a native button that gets its data and its tap handler from the parent.
 * Without a handler the button is disabled and just shows what it was given.
 */
import { BrokenImageIcon, ChevronRightIcon, type IconView, ImageIcon, VemoCachedNetImage } from '@/ui';
import css from './profile.module.css';

interface InfoTileProps {
  title: string;
  value?: string;
  isPale?: boolean;
  /**
   * The chevron follows this flag alone and not onTap, so a caller that sets one without the other
   * gets a row whose look and behaviour differ.
   */
  hasChevron?: boolean;
  onTap?: () => void;
}

/** Something known about the person, which a tap may change. */
export function InfoTile({ title, value = '', isPale, hasChevron, onTap }: InfoTileProps) {
  return (
    <button type="button" className={css.info} disabled={!onTap} onClick={onTap}>
      <span>{title}</span>
      <span className={isPale ? css.pale : css.value}>{value}</span>
      {hasChevron && <ChevronRightIcon size={20} color="var(--vemo-chevron)" />}
    </button>
  );
}

interface ActionTileProps {
  icon: IconView;
  label: string;
  /** Without it the tile only tells. */
  onTap?: () => void;
}

/** Something to do with the person. */
export function ActionTile({ icon: Icon, label, onTap }: ActionTileProps) {
  return (
    <button type="button" className={css.action} disabled={!onTap} onClick={onTap}>
      <Icon size={20} />
      {label}
    </button>
  );
}

/** The person's latest pictures; a tap leads to their moments. */
export function ContactProfileMomentsRow({ urls, onTap }: { urls: readonly string[]; onTap?: () => void }) {
  // With no pictures the title and the chevron are still drawn, so the row remains a way to the
  // moments.
  return (
    <button type="button" className={css.moments} disabled={!onTap} onClick={onTap}>
      <span>澜朵圈</span>
      <span className={css.pictures}>
        {urls.map((url) => (
          <span key={url} className={css.picture}>
            <VemoCachedNetImage
              url={url}
              width={48}
              height={48}
              placeholder={<ImageIcon size={22} />}
              error={<BrokenImageIcon size={22} />}
            />
          </span>
        ))}
      </span>
      <ChevronRightIcon size={20} color="var(--vemo-chevron)" />
    </button>
  );
}
