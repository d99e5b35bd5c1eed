/*
 * Draws a one-time code as a row of boxes that merely mirror `code`, while a single input takes
 * the typing, pasting and autofill. The parent owns the code: text passes through `useFieldText`
 * to `onChanged` and returns as a prop, which fills the boxes and, at full length, takes the focus
 * away.
 */
import { type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { digitsIn } from '@/base';
import { keepCursorAtEnd, useFieldText } from '@/ui';
import { onEnter } from './Field';
import css from './SmsCodeBoxes.module.css';

interface SmsCodeBoxesProps {
  length: number;
  code: string;
  onChanged: (code: string) => void;
  /** The keyboard's "done". */
  onDone: () => void;
  ref?: Ref<HTMLInputElement>;
}

/** One box for each digit. Over them lies one real field that can't be seen, so that pasting and autofill work. */
export function SmsCodeBoxes({ length, code, onChanged, onDone, ref }: SmsCodeBoxesProps) {
  const field = useRef<HTMLInputElement>(null);
  // Gives the parent the inner input itself, which React has attached by the time this handle is
  // made.
  useImperativeHandle(ref, () => field.current!, []);
  const [isFocused, setFocused] = useState(false);
  const text = useFieldText({ value: code, max: length, read: digitsIn, onChange: onChanged });
  const isComplete = code.length === length;

  // Runs when completeness flips: with a `length` of 6 the sixth digit blurs the field, and
  // deleting one arms it again.
  useEffect(() => {
    if (isComplete) field.current!.blur();
  }, [isComplete]);

  return (
    <div className={css.row}>
      {Array.from({ length }, (_, index) => (
        <span
          key={index}
          aria-hidden="true"
          className={`${css.box} ${isFocused && index === code.length ? css.active : ''}`}
        >
          {code[index]}
        </span>
      ))}
      <input
        ref={field}
        type="text"
        inputMode="numeric"
        autoComplete="one-time-code"
        enterKeyHint="done"
        aria-label="验证码"
        className={css.field}
        {...text}
        onKeyDown={(event) => onEnter(event, onDone)}
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
        onSelect={keepCursorAtEnd}
      />
    </div>
  );
}
