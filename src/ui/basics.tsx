import { Children, type ReactNode } from 'react';
import { labelOf } from './badge/badgeLook';
import css from './basics.module.css';
import type { IconView } from './icons';

/** A plain red count. The home lists use `VemoFlipUnreadBadge`. */
export function UnreadBadge({ count }: { count: number }) {
  return count < 1 ? null : <span className={css.badge}>{labelOf(count)}</span>;
}

/** Cells with a picture at their left, and lines between them that start behind it. */
export function VemoCellGroup({ children, margin = '10px 0 0' }: { children: ReactNode; margin?: string }) {
  return (
    <div className={css.group} style={{ margin }}>
      {Children.map(children, (cell) => cell && <div>{cell}</div>)}
    </div>
  );
}

interface VemoEmptyProps {
  icon: IconView;
  title: string;
  sub?: string;
  action?: ReactNode;
}

/** Stands in the middle of the box around it when a list has nothing to show. */
export function VemoEmpty({ icon: Icon, title, sub, action }: VemoEmptyProps) {
  return (
    <div className={css.empty}>
      <Icon size={52} className={css.emptyIcon} />
      <p className={css.emptyTitle}>{title}</p>
      {sub && <p className={css.emptySub}>{sub}</p>}
      {action && <div className={css.emptyAction}>{action}</div>}
    </div>
  );
}

/** Says in plain words that a page has nothing to show. */
export function EmptyNote({ children }: { children: ReactNode }) {
  return <p className={css.emptyNote}>{children}</p>;
}
