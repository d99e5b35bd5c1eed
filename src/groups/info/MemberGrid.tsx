/*
 * Lays members out in lines of five with an add button straight after the last one shown. A short
 * or collapsed grid renders its lines directly, while an expanded one gives them to LongList
 * together with the page's scroller. Opening and holding a member are left to the caller.
 */
import { memo, useMemo, useState } from 'react';
import type { JsonMap } from '@/base';
import { LongList } from '@/peopleList';
import { useLongPress, VemoAvatar } from '@/ui';
import { memberAvatar, memberUid } from '../members';
import { AddCell } from './AddCell';
import css from './MemberGrid.module.css';

interface MemberGridProps {
  members: readonly JsonMap[];
  /** The scrolling element around the grid. */
  scroller: HTMLElement | null;
  nameOf: (member: JsonMap) => string;
  onOpen: (member: JsonMap) => void;
  /** Without it a long press does nothing. */
  onHold?: (member: JsonMap) => void;
  onAdd: () => void;
}

/**
 * With the add button that makes 15 cells, exactly three full lines. A 15th member is the first to
 * bring up the toggle.
 */
const shownAtFirst = 14;
const perLine = 5;
const linePx = 88;

/** The members of a group, the first few until the user asks for all. */
export function MemberGrid({ members, scroller, onAdd, ...cell }: MemberGridProps) {
  const [isExpanded, setExpanded] = useState(false);
  const hasMore = members.length > shownAtFirst;
  const shown = isExpanded && hasMore ? members : members.slice(0, shownAtFirst);
  // The extra one is the add button. With 15 members expanded, ceil(16 / 5) gives 4 lines, and
  // floor(15 / 5) = 3 puts the button alone on the last; with 14 it fills the third.
  const lines = Array.from({ length: Math.ceil((shown.length + 1) / perLine) }, (_, at) => (
    <div key={at} className={css.line}>
      {shown.slice(at * perLine, (at + 1) * perLine).map((member) => (
        <Member key={memberUid(member)} member={member} {...cell} />
      ))}
      {at === Math.floor(shown.length / perLine) && <AddCell label="添加成员" onTap={onAdd} />}
    </div>
  ));
  const toggle = () => {
    // Where the reader stood there will be nothing.
    if (isExpanded) scroller?.scrollTo({ top: 0 });
    setExpanded(!isExpanded);
  };
  return (
    <div className={css.grid}>
      {isExpanded && hasMore ? (
        <LongList
          scroller={scroller}
          rows={lines.map((line, at) => ({ key: at, heightPx: linePx, render: () => line }))}
        />
      ) : (
        lines
      )}
      {hasMore ? (
        <button type="button" className={css.toggle} onClick={toggle}>
          {isExpanded ? '收起 ∧' : '更多群成员 ∨'}
        </button>
      ) : (
        <div className={css.gap} />
      )}
    </div>
  );
}

type MemberProps = Pick<MemberGridProps, 'nameOf' | 'onOpen' | 'onHold'> & { member: JsonMap };

/**
 * Memoized, so that expanding doesn't draw the first members again; this works as long as the
 * caller passes the same functions.
 */
const Member = memo(({ member, nameOf, onOpen, onHold }: MemberProps) => {
  const press = useLongPress(onHold && (() => onHold(member)));
  const name = useMemo(() => nameOf(member), [member, nameOf]);
  return (
    <button type="button" className={css.member} {...press} onClick={() => onOpen(member)}>
      <VemoAvatar name={name} avatar={memberAvatar(member)} size={52} />
      <span>{name}</span>
    </button>
  );
});
