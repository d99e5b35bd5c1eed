import { lazy, type ReactNode, Suspense } from 'react';
import { nav } from '@/nav';
import css from './picker.module.css';

// The picker library comes only when someone picks.
const DateStep = lazy(() => import('./steps').then((steps) => ({ default: steps.DateStep })));
const TimeStep = lazy(() => import('./steps').then((steps) => ({ default: steps.TimeStep })));

interface PickOptions {
  firstDate: Date;
  initialDate: Date;
  lastDate: Date;
}

/** Asks for a day. None when that was cancelled. */
export function pickDay(title: string, { firstDate, initialDate, lastDate }: PickOptions) {
  return ask<Date>(title, (close) => (
    <DateStep first={firstDate} initial={initialDate} last={lastDate} close={close} />
  ));
}

export const VemoMaterialDateTimePicker = {
  /** Asks for a day, then for a time of that day. None when either step was cancelled. */
  async pick(options: PickOptions): Promise<Date | undefined> {
    const day = await pickDay('选择日期', options);
    if (!day) return undefined;
    const time = await ask<{ hour: number; minute: number }>('选择时间', (close) => (
      <TimeStep initial={options.initialDate} close={close} />
    ));
    return time && new Date(day.getFullYear(), day.getMonth(), day.getDate(), time.hour, time.minute);
  },
};

function ask<Result>(title: string, step: (close: (result?: Result) => void) => ReactNode) {
  return nav.show<Result>(
    'dialog',
    (close) => (
      <div className={css.card}>
        <h2 className={css.title}>{title}</h2>
        <Suspense fallback={<div className={css.room} />}>{step(close)}</Suspense>
      </div>
    ),
    { label: title },
  );
}
