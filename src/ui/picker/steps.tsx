/*
 * Two steps of picking a moment: a day in a calendar, then a time on two wheels. Each keeps the
 * choice in its own state, starting from the initial value, and hands it to close only on confirm.
 * Cancelling calls close with nothing, which the caller takes as no choice.
 */
import { CalendarPickerView, type CalendarPickerViewRef, PickerView } from 'antd-mobile';
import { useEffect, useRef, useState } from 'react';
import { twoDigits } from '@/base';
import css from './picker.module.css';

interface DateStepProps {
  first: Date;
  initial: Date;
  last: Date;
  close: (day?: Date) => void;
}

export function DateStep({ first, initial, last, close }: DateStepProps) {
  const [day, setDay] = useState(initial);
  const calendar = useRef<CalendarPickerViewRef>(null);
  // By itself it begins at the first month.
  useEffect(() => {
    // Date counts months from 0 but the calendar from 1, so a date in March, with getMonth() 2,
    // jumps to month 3.
    calendar.current?.jumpTo({ year: initial.getFullYear(), month: initial.getMonth() + 1 });
  }, [initial]);
  return (
    <>
      <div className={`${css.room} ${css.calendar}`}>
        <CalendarPickerView
          ref={calendar}
          title={false}
          selectionMode="single"
          allowClear={false}
          min={first}
          max={last}
          value={day}
          onChange={(chosen) => chosen && setDay(chosen)}
        />
      </div>
      <Buttons onCancel={() => close()} onConfirm={() => close(day)} />
    </>
  );
}

interface TimeStepProps {
  initial: Date;
  close: (time?: { hour: number; minute: number }) => void;
}

/**
 * Built once for every TimeStep; numbers is a hoisted function, so it can be called above its
 * text.
 */
const columns = [numbers(24, '时'), numbers(60, '分')];

export function TimeStep({ initial, close }: TimeStepProps) {
  // Hour first, then minute, in the order of the columns; confirming reads them back by index.
  const [time, setTime] = useState([initial.getHours(), initial.getMinutes()]);
  return (
    <>
      <div className={css.room}>
        <PickerView columns={columns} value={time} onChange={(value) => setTime(value.map(Number))} />
      </div>
      <Buttons onCancel={() => close()} onConfirm={() => close({ hour: time[0]!, minute: time[1]! })} />
    </>
  );
}

function numbers(count: number, unit: string) {
  // Values run from 0 to count - 1, so 24 gives the hours 0 to 23.
  return Array.from({ length: count }, (_, value) => ({
    value,
    label: `${twoDigits(value)} ${unit}`,
  }));
}

function Buttons({ onCancel, onConfirm }: { onCancel: () => void; onConfirm: () => void }) {
  return (
    <div className={css.buttons}>
      <button type="button" onClick={onCancel}>
        取消
      </button>
      <button type="button" onClick={onConfirm}>
        确定
      </button>
    </div>
  );
}
