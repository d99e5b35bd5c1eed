import type { ReactNode } from 'react';
import { VemoAvatar } from '@/ui';
import css from './PersonRow.module.css';

interface PersonRowProps {
  name: string;
  avatar: string;
  onTap?: () => void;
  /** Stands in place of the picture. */
  leading?: ReactNode;
  /** Stands before the picture. */
  before?: ReactNode;
  /** Given where a tap chooses the row. */
  isChosen?: boolean;
  /** Stands at the row's end, beside what is tapped. */
  children?: ReactNode;
}

export const personRowHeight = 56;
/** Where the lines between the rows begin. */
export const personLineFrom = 68;

/** Somebody in a list of people. */
export function PersonRow(props: PersonRowProps) {
  const { name, avatar, onTap, leading, before, isChosen, children } = props;
  return (
    <div className={css.row}>
      <button type="button" className={css.person} aria-pressed={isChosen} disabled={!onTap} onClick={onTap}>
        {before}
        {leading ?? <VemoAvatar name={name} avatar={avatar} size={40} />}
        <span>{name}</span>
      </button>
      {children}
    </div>
  );
}
