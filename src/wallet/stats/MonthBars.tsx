/*
 * Draws a bar chart of monthly amounts with plain elements, scaling each bar against the largest
 * month.
 */
import { clamp, yuan } from '@/base';
import css from './MonthBars.module.css';
import type { Period } from './stats';

/**
 * Pixels: the 4 that even an empty month gets, plus 106 for the share of the largest.
 */
const tallest = 110;

/** Six months beside each other; the last one is the selected. */
export function MonthBars({ months }: { months: readonly (Required<Period> & { fen: number })[] }) {
  const most = Math.max(...months.map(({ fen }) => fen));
  // With a largest month of 1000 fen, 500 gives 0.5 × 106 + 4 = 57 and 1000 gives 110. If all
  // months are 0, the division is skipped and each bar is 4 high.
  return (
    <div className={css.chart}>
      {months.map(({ year, month, fen }, at) => (
        <div key={at} className={at === months.length - 1 ? css.selected : undefined}>
          <span className={css.amount} style={{ '--length': yuan(fen).length } as object}>
            {fen > 0 && yuan(fen)}
          </span>
          <i
            style={{ height: most ? clamp((fen / most) * 106 + 4, 4, tallest) : 4 }}
            role="img"
            aria-label={`${year}年${month}月 ${yuan(fen)}`}
          />
          <span>{month}月</span>
        </div>
      ))}
    </div>
  );
}
