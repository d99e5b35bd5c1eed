/*
 * Asks for a year or a month and answers with a Period, or with undefined when nothing was chosen.
 * Years come from a plain list of choices, months from a sheet of its own in which the year can be
 * turned back and forth. Neither touches the statistics; the caller applies the answer.
 */
import { useState } from 'react';
import { nav } from '@/nav';
import { BackIcon, ChevronRightIcon, Sheet } from '@/ui';
import { showChoices } from '../showChoices';
import css from './pickPeriod.module.css';
import type { Period } from './stats';

export async function pickYear(selected: number): Promise<Period | undefined> {
  const thisYear = new Date().getFullYear();
  // The current year and the seven before it, newest first: 2025 down to 2018, for example.
  const choices = Array.from({ length: 8 }, (_, back) => ({
    id: thisYear - back,
    label: `${thisYear - back}年`,
  }));
  const year = await showChoices({ title: '选择年份', choices, selected });
  return year === undefined ? undefined : { year };
}

export function pickMonth(selected: Required<Period>): Promise<Period | undefined> {
  return nav.show<Period>('sheet', (close) => <MonthPicker selected={selected} close={close} />, {
    label: '选择月份',
  });
}

function MonthPicker({ selected, close }: { selected: Required<Period>; close: (period: Period) => void }) {
  // Kept for the life of the sheet, so the limits do not shift between two draws.
  const [now] = useState(() => new Date());
  const [year, setYear] = useState(selected.year);
  // Looking at the current year is enough, since the forward button stops there.
  const isFuture = (month: number) => year === now.getFullYear() && month > now.getMonth() + 1;
  const title = (
    <>
      <i className={css.handle} />
      选择月份
    </>
  );
  // Turning the year only changes what is shown. The sheet answers when a month is tapped, and the
  // pressed mark appears only in the year it belongs to.
  return (
    <Sheet title={title}>
      <div className={css.year}>
        <button type="button" aria-label="上一年" onClick={() => setYear(year - 1)}>
          <BackIcon size={22} />
        </button>
        <strong>{year}年</strong>
        <button
          type="button"
          aria-label="下一年"
          disabled={year >= now.getFullYear()}
          onClick={() => setYear(year + 1)}
        >
          <ChevronRightIcon size={22} />
        </button>
      </div>
      <div className={css.months}>
        {Array.from({ length: 12 }, (_, at) => at + 1).map((month) => (
          <button
            key={month}
            type="button"
            disabled={isFuture(month)}
            aria-pressed={year === selected.year && month === selected.month}
            onClick={() => close({ year, month })}
          >
            {month}月
          </button>
        ))}
      </div>
    </Sheet>
  );
}
