import type { ReactNode } from 'react';
import { BellOffIcon, LiveTime, type PressPoint, TimeFmt, VemoHomeGlassRow } from '@/ui';
import css from './HomeRow.module.css';

interface HomeRowProps {
  avatar: ReactNode;
  title: string;
  preview: ReactNode;
  /** As the service wrote it. */
  time?: string;
  isMuted?: boolean;
  isPinned?: boolean;
  isPressed?: boolean;
  /** Stands below the time. */
  badge?: ReactNode;
  onTap: () => void;
  onLongPress?: (point: PressPoint) => void;
}

const textHeight = 47;
const avatarHeight = 48;

/** The row's height at a text size, so that a list knows its length without measuring. */
export function rowHeightAt(textScale: number): number {
  return Math.ceil(Math.max(avatarHeight, textHeight * textScale)) + 24;
}

export function HomeRow(props: HomeRowProps) {
  const {
    avatar,
    title,
    preview,
    time = '',
    isMuted,
    isPinned,
    isPressed,
    badge,
    onTap,
    onLongPress,
  } = props;
  return (
    <VemoHomeGlassRow
      onTap={onTap}
      onLongPress={onLongPress}
      selected={isPressed}
      background={isPinned ? 'var(--vemo-pinned-row-bg)' : undefined}
    >
      <span className={css.row}>
        {avatar}
        <span className={css.side}>
          <span className={css.texts}>
            <span className={css.titleLine}>
              <span className={css.title}>{title}</span>
              {isMuted && <BellOffIcon size={14} className={css.muted} />}
            </span>
            <span className={css.preview}>{preview}</span>
          </span>
          <span className={css.end}>
            <LiveTime className={css.time} text={time} say={TimeFmt.conversation} />
            {badge}
          </span>
        </span>
      </span>
    </VemoHomeGlassRow>
  );
}
