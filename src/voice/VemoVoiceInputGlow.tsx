import type { ReactNode } from 'react';
import css from './VemoVoiceInputGlow.module.css';

/** A rounded bar; while active, it breathes inside a border of turning colours. */
export function VemoVoiceInputGlow({ active, children }: { active: boolean; children: ReactNode }) {
  return (
    <div className={`${css.box} ${active ? css.active : ''}`}>
      <div className={css.content}>{children}</div>
    </div>
  );
}
