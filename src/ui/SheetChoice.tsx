import type { ReactNode } from 'react';
import { CheckIcon, type IconView } from './icons';
import css from './SheetChoice.module.css';

interface SheetChoiceProps {
  /** A choice without one stands in the middle. */
  icon?: IconView;
  /** Stands at the row's end, which moves the words to its start. */
  end?: ReactNode;
  isRed?: boolean;
  /** For choices of which one is in force. */
  isChosen?: boolean;
  onClick: () => void;
  children: ReactNode;
}

/** One of the things to choose from in a `Sheet`. */
export function SheetChoice({ icon: Icon, end, isRed, isChosen, onClick, children }: SheetChoiceProps) {
  const isCentred = !Icon && end === undefined && isChosen === undefined;
  return (
    <button
      type="button"
      className={`${css.choice} ${isCentred ? css.centred : ''} ${isRed ? css.red : ''}`}
      aria-pressed={isChosen}
      onClick={onClick}
    >
      {Icon && <Icon />}
      {children}
      {isChosen && <CheckIcon size={20} color="var(--vemo-brand)" className={css.end} />}
      {end !== undefined && <span className={css.end}>{end}</span>}
    </button>
  );
}

/** Leaves a `Sheet` without a choice; its last row. */
export function SheetCancel({ onClick }: { onClick: () => void }) {
  return (
    <button type="button" className={`${css.choice} ${css.centred} ${css.cancel}`} onClick={onClick}>
      取消
    </button>
  );
}
