/*
 * Lists the targets that a `TargetPick` currently offers, each as a row that toggles its key. The
 * list follows the query, while each row follows the choice by itself, so a tick doesn't rebuild
 * the rows. `children` sit inside the scrolling element, above the rows.
 */
import { memo, type ReactNode, useMemo, useState } from 'react';
import { useStore } from '@/base';
import { LongList } from '@/peopleList';
import { Tick, useListTop } from '@/ui';
import type { ForwardTarget } from './ForwardTarget';
import css from './ForwardTargetPickerPage.module.css';
import { TargetAvatar } from './TargetAvatar';
import type { TargetPick } from './TargetPick';

interface TargetListProps {
  pick: TargetPick;
  /** Says that there is nothing to choose. */
  nobody: string;
  /** Groups say on a line of their own that they are groups. */
  hasKinds?: boolean;
  /** Scrolls with the list, above it. */
  children?: ReactNode;
}

export function TargetList({ pick, nobody, hasKinds = false, children }: TargetListProps) {
  // State rather than a ref: setting the element causes another render, in which `LongList`
  // receives it instead of null.
  const [scroller, setScroller] = useState<HTMLElement | null>(null);
  const query = useStore(pick, (state) => state.query);
  useListTop(query, () => scroller);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the query decides what is listed.
  const rows = useMemo(
    () =>
      pick.listed.map((target) => ({
        key: target.key,
        heightPx: 60,
        lineFromPx: 106,
        // The row gets the pick and not its tick. A tick passed from here would have to join the
        // dependencies of the memo and rebuild every row on each tap.
        render: () => <TargetRow pick={pick} target={target} hasKinds={hasKinds} />,
      })),
    [pick, hasKinds, query],
  );
  return (
    <div ref={setScroller} className={css.list}>
      {children}
      {rows.length === 0 && <p className={css.nobody}>{nobody}</p>}
      <LongList rows={rows} scroller={scroller} />
    </div>
  );
}

interface TargetRowProps {
  pick: TargetPick;
  target: ForwardTarget;
  hasKinds: boolean;
}

const TargetRow = memo(({ pick, target, hasKinds }: TargetRowProps) => {
  const { key, title, isGroup, memberCount } = target;
  // The selector yields a boolean, which a toggle changes only for the row with that key.
  const isChosen = useStore(pick, (state) => state.chosen.includes(key));
  // Empty for a person and for a group of unknown size, both 0. A group of 7 reads "(7人)" after
  // its title, or "群聊 · 7人" below it with `hasKinds`.
  const count = memberCount > 0 ? `${memberCount}人` : '';
  return (
    <button type="button" className={css.row} aria-pressed={isChosen} onClick={() => pick.toggle(key)}>
      <Tick isOn={isChosen} />
      <TargetAvatar target={target} size={44} />
      <span className={css.words}>
        <span className={css.title}>
          <span>{title}</span>
          {!hasKinds && count && <span> ({count})</span>}
        </span>
        {hasKinds && isGroup && <small>{['群聊', count].filter(Boolean).join(' · ')}</small>}
      </span>
    </button>
  );
});
