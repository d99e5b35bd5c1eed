import type { ReactNode } from 'react';
import { VemoAvatar } from '@/ui';
import css from './profile.module.css';

interface ProfileHeaderProps {
  name: string;
  avatar: string;
  /** Stands behind the name. */
  mark?: ReactNode;
  /** The lines below the name. */
  children: ReactNode;
}

/** The picture and names at the top of a card. */
export function ProfileHeader({ name, avatar, mark, children }: ProfileHeaderProps) {
  return (
    <div className={css.header}>
      <VemoAvatar name={name} avatar={avatar} size={64} />
      <div className={css.names}>
        <h2>
          <span>{name}</span>
          {mark}
        </h2>
        {children}
      </div>
    </div>
  );
}
