import css from './AmountRow.module.css';

/** An amount as it is being typed, with a caret of its own since there is no field. */
export function AmountRow({ amount, hasCaret = true }: { amount: string; hasCaret?: boolean }) {
  return (
    <p className={css.row} data-testid="amount">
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
