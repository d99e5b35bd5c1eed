import type { ReactNode } from 'react';
import { VemoAvatar } from '@/ui';
import css from './people.module.css';

export const managedPersonHeight = 64;
/** Where the lines between the rows begin. */
export const managedPersonLine = 68;

interface ManagedPersonProps {
  name: string;
  avatar: string;
  note?: string;
  /** What can be done about the person. */
  children?: ReactNode;
}

export function ManagedPerson({ name, avatar, note, children }: ManagedPersonProps) {
  return (
    <div className={css.row}>
      <VemoAvatar name={name} avatar={avatar} size={40} />
      <span className={css.texts}>
        <b>{name}</b>
        {note && <small>{note}</small>}
      </span>
      <span className={css.end}>{children}</span>
    </div>
  );
}
