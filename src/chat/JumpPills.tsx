import { isShallowEqual, useStore } from '@/base';
import type { ChatScroll } from './ChatScroll';
import css from './JumpPills.module.css';
import type { ChatSelection } from './selection/ChatSelection';

/** Leads to the messages that were unread at opening. */
export function UnreadPill({ scroll }: { scroll: ChatScroll }) {
  const unread = useStore(scroll.controller, (state) => state.unread);
  if (unread === 0) return null;
  return (
    <JumpPill isUp isDocked onClick={() => void scroll.showFirstUnread()}>
      {countLabel(unread)}
    </JumpPill>
  );
}

/** Leads back to the newest message. */
export function NewestPill({ scroll }: { scroll: ChatScroll }) {
  const { pill, newCount } = useStore(
    scroll.controller,
    ({ pill, newCount }) => ({ pill, newCount }),
    isShallowEqual,
  );
  if (!pill) return null;
  const isNew = pill === 'new';
  return (
    <div className={css.newest}>
      <JumpPill isDocked={isNew} onClick={() => scroll.goToNewest()}>
        {isNew ? countLabel(newCount) : '回底部'}
      </JumpPill>
    </div>
  );
}

const countLabel = (count: number) => `${count > 999 ? '999+' : count}条新消息`;

/** Leads a selection up or down to what is on the screen. */
export function SelectToHerePill({ selection, end }: { selection: ChatSelection; end: 'up' | 'down' }) {
  const isUp = end === 'up';
  const reaches = useStore(selection, ({ reachesUp, reachesDown }) => (isUp ? reachesUp : reachesDown));
  if (!reaches) return null;
  return (
    <div className={isUp ? css.toHereUp : css.toHereDown}>
      <JumpPill isUp={isUp} isDocked onClick={() => selection.reach(end)}>
        选到这里
      </JumpPill>
    </div>
  );
}

interface JumpPillProps {
  isUp?: boolean;
  /** The pill grows out of the screen's edge. */
  isDocked?: boolean;
  onClick: () => void;
  children: string;
}

function JumpPill({ isUp = false, isDocked = false, onClick, children }: JumpPillProps) {
  return (
    <button type="button" className={`${css.pill} ${isDocked ? css.docked : ''}`} onClick={onClick}>
      <svg width="14" height="16" viewBox="0 0 14 16" className={isUp ? css.up : ''} aria-hidden="true">
        <path d="M2.5 3 7 7.5 11.5 3M2.5 8.5 7 13l4.5-4.5" />
      </svg>
      {children}
    </button>
  );
}
