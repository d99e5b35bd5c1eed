/*
 * Draws one button with an icon above its label and leaves what a tap does entirely to the caller.
 */
import type { IconView } from '@/ui';
import css from './ToolTile.module.css';

interface ToolTileProps {
  label: string;
  icon: IconView;
  onTap: () => void;
}

export function ToolTile({ label, icon: Icon, onTap }: ToolTileProps) {
  return (
    <button type="button" className={css.tool} onClick={onTap}>
      <span className={css.tile}>
        <Icon size={28} />
      </span>
      <span className={css.label}>{label}</span>
    </button>
  );
}
