import type { ReactNode } from 'react';
import { ChevronRightIcon, VemoJellySwitch } from '@/ui';
import css from './rows.module.css';

interface NavRowProps {
  title: string;
  /** A short word on red, after the title. */
  badge?: string;
  value?: string;
  valueColor?: string;
  /** The value takes more lines rather than being cut off. */
  isWhole?: boolean;
  /** Stands in place of the value. */
  trailing?: ReactNode;
  isIndented?: boolean;
  onTap: () => void;
}

/** A row that leads on. */
export function NavRow({
  title,
  badge,
  value,
  valueColor,
  isWhole,
  trailing,
  isIndented,
  onTap,
}: NavRowProps) {
  return (
    <button type="button" className={css.row} data-indented={isIndented || undefined} onClick={onTap}>
      <span className={css.title}>
        {title}
        {badge && <b className={css.badge}>{badge}</b>}
      </span>
      {trailing ? (
        <span className={css.trailing}>{trailing}</span>
      ) : (
        <span className={isWhole ? css.whole : css.value} style={{ color: valueColor }}>
          {value}
        </span>
      )}
      <ChevronRightIcon size={20} color="var(--vemo-chevron)" />
    </button>
  );
}

interface SwitchRowProps {
  title: string;
  hint?: string;
  value: boolean;
  /** Nobody in the group may change it. */
  isLocked?: boolean;
  isIndented?: boolean;
  onChange: (value: boolean) => Promise<void>;
}

export function SwitchRow({ title, hint, value, isLocked = false, isIndented, onChange }: SwitchRowProps) {
  const note = isLocked ? '平台已锁定' : hint;
  return (
    <div className={css.row} data-indented={isIndented || undefined}>
      <span className={css.texts}>
        {title}
        {isLocked && <b className={css.locked}>已锁定</b>}
        {note && <small>{note}</small>}
      </span>
      <VemoJellySwitch value={value} onChanged={isLocked ? undefined : onChange} aria-label={title} />
    </div>
  );
}
