import type { ReactNode } from 'react';
import { type PressPoint, useLongPress } from '../useLongPress';
import css from './HomeGlass.module.css';

/** What the pages of the home tabs lie on. */
export function VemoHomeGlassBackground({ children }: { children: ReactNode }) {
  return <div className={css.background}>{children}</div>;
}

interface VemoHomeGlassRowProps {
  children: ReactNode;
  onTap?: () => void;
  onLongPress?: (point: PressPoint) => void;
  /** The cell's colour unless told otherwise. */
  background?: string;
  /** Looks pressed, as while its menu is open. */
  selected?: boolean;
}

/** A row of the home lists. */
export function VemoHomeGlassRow(props: VemoHomeGlassRowProps) {
  const { children, onTap, onLongPress, background, selected = false } = props;
  return (
    <button
      type="button"
      className={`${css.row} ${selected ? css.selected : ''}`}
      style={{ backgroundColor: selected ? undefined : background }}
      onClick={onTap}
      {...useLongPress(onLongPress)}
    >
      {children}
    </button>
  );
}
