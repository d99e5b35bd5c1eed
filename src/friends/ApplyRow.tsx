/*
 * Draws one friend request with its greeting and either an accept button or a word on how it
 * stands. Taps on the row open the profile, while expanding and accepting go to the shared
 * NewFriends, whose state comes back through `useStore`. Greeting and Answer each select just the
 * part of that state which concerns their own request.
 */
import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { useStore } from '@/base';
import { nav } from '@/nav';
import { VemoAvatar } from '@/ui';
import css from './ApplyRow.module.css';
import type { FriendApply } from './FriendApply';
import type { NewFriends } from './NewFriends';

interface ApplyRowProps {
  apply: FriendApply;
  news: NewFriends;
  /**
   * The parent reads the clock once and hands it down, so that a row's expiry agrees with the
   * section it stands in.
   */
  nowMs: number;
}

export function ApplyRow({ apply, news, nowMs }: ApplyRowProps) {
  const openProfile = () => {
    // Without a positive user ID there is no profile to open, and the tap does nothing.
    if (apply.peerUid > 0) void nav.open('friend-profile', { user: apply.toUser() });
  };
  return (
    <div className={css.row}>
      <button type="button" className={css.cover} aria-label={apply.name} onClick={openProfile} />
      <VemoAvatar name={apply.name} avatar={apply.avatar} size={44} />
      <div className={css.text}>
        <p className={css.name}>{apply.name}</p>
        <p className={css.source}>{apply.source}</p>
        {apply.message && <Greeting apply={apply} news={news} />}
      </div>
      <Answer apply={apply} news={news} nowMs={nowMs} />
    </div>
  );
}

function Greeting({ apply, news }: Omit<ApplyRowProps, 'nowMs'>) {
  const isExpanded = useStore(news, (state) => state.expanded.has(apply.id));
  const text = useRef<HTMLParagraphElement>(null);
  // The button to expand depends on the measured height, not on `isLong`, which merely picks one
  // or two lines to begin with.
  const isCut = useIsCut(text, apply.message);
  return (
    <div className={css.greeting}>
      <p ref={text} data-lines={isExpanded ? 8 : apply.isLong ? 1 : 2}>
        {apply.message}
      </p>
      {isCut && !isExpanded && (
        <button type="button" onClick={() => news.expand(apply)}>
          展开
        </button>
      )}
    </div>
  );
}

/** Whether a text has more lines than are shown. Only the page knows where they wrap. */
function useIsCut(element: RefObject<HTMLElement | null>, text: string): boolean {
  const [isCut, setCut] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text may have the same size.
  useLayoutEffect(() => {
    const shown = element.current!;
    // `scrollHeight` counts the clipped lines too. Both heights are rounded to whole pixels, so
    // one pixel of difference is ignored: 41 against 40 isn't cut, 42 against 40 is.
    const look = () => setCut(shown.scrollHeight > shown.clientHeight + 1);
    // The observer reports once when it starts and again whenever the paragraph's size changes,
    // for instance when a narrower page wraps the text anew.
    const observer = new ResizeObserver(look);
    observer.observe(shown);
    return () => observer.disconnect();
  }, [element, text]);
  return isCut;
}

function Answer({ apply, news, nowMs }: ApplyRowProps) {
  const isBusy = useStore(news, (state) => state.acceptingAll || state.accepting.has(apply.id));
  // An empty text means that the request still waits for the user's answer, so the button is drawn
  // instead.
  const settled = settledText(apply, nowMs);
  if (settled)
    return (
      <span className={css.settled}>
        {settled}
        {apply.isOutgoing && <SentMark />}
      </span>
    );
  return (
    <button type="button" className={css.accept} disabled={isBusy} onClick={() => void news.accept(apply)}>
      接受
    </button>
  );
}

/**
 * The order matters: a final status wins over age, and age wins over direction. A sent request
 * that is pending but no longer recent reads as expired, not as waiting.
 */
function settledText(apply: FriendApply, nowMs: number): string {
  if (apply.status === 'accepted') return '已添加';
  if (apply.status === 'rejected') return '已拒绝';
  if (apply.isExpired(nowMs)) return '已过期';
  return apply.isOutgoing ? '等待验证' : '';
}

function SentMark() {
  return (
    <svg viewBox="0 0 14 14" width="14" height="14" aria-hidden="true">
      <path d="M3.5 10.5l7-7M5 3.5h5.5V9" fill="none" stroke="currentColor" strokeWidth="1.3" />
    </svg>
  );
}
