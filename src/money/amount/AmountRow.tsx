import { useEffect, useRef } from 'react';
import css from './AmountRow.module.css';

/** An amount as it is being typed, with a caret of its own since there is no field. */
export function AmountRow({ amount, hasCaret = true }: { amount: string; hasCaret?: boolean }) {
  const row = useRef<HTMLParagraphElement>(null);
  const shown = useRef(amount);
  // On a short phone the keypad leaves little room. What is typed has to be seen.
  useEffect(() => {
    if (shown.current === amount) return;
    shown.current = amount;
    row.current?.scrollIntoView({ block: 'nearest' });
  }, [amount]);
  return (
    <p ref={row} className={css.row} data-testid="amount">
      <span className={css.sign}>¥</span>
      {amount && (
        <span className={css.amount} style={{ '--length': amount.length } as object}>
          {amount}
        </span>
      )}
      {hasCaret && <i className={css.caret} />}
    </p>
  );
}
