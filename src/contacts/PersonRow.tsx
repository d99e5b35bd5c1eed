import type { ReactNode } from 'react';
import { VemoAvatar } from '@/ui';
import css from './PersonRow.module.css';

interface PersonRowProps {
  name: string;
  avatar: string;
  onTap?: () => void;
  /** Stands in place of the picture. */
  leading?: ReactNode;
  /** Stands at the row's end, beside what is tapped. */
  children?: ReactNode;
}

export const personRowHeight = 56;
/** Where the lines between the rows begin. */
export const personLineFrom = 68;

/** Somebody in a list of people. */
export function PersonRow({ name, avatar, onTap, leading, children }: PersonRowProps) {
  return (
    <div className={css.row}>
      <button type="button" className={css.person} disabled={!onTap} onClick={onTap}>
        {leading ?? <VemoAvatar name={name} avatar={avatar} size={40} />}
        <span>{name}</span>
      </button>
      {children}
    </div>
  );
}
