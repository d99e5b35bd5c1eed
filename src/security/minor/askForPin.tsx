/*
 * Asks for a PIN in a dialog and gives it back as a promise. `PinCard` collects the digits, has a
 * full PIN judged by the question's `refusalOf`, and closes with the PIN only when there is no
 * refusal. Cancelling closes without a value, so the caller gets undefined.
 */
import { useState } from 'react';
import { digitsIn, errorText } from '@/base';
import { nav } from '@/nav';
import { keepCursorAtEnd, useFieldText } from '@/ui';
import css from './askForPin.module.css';
import type { PinQuestion } from './MinorMode';

const length = 4;

/** Lets the user type four digits until they are taken. */
export function askForPin(question: PinQuestion): Promise<string | undefined> {
  return nav.show<string>('dialog', (close) => <PinCard {...question} close={close} />, {
    label: question.title,
    dismissible: false,
  });
}

function PinCard({ title, hint, refusalOf, close }: PinQuestion & { close: (pin?: string) => void }) {
  const [pin, setPin] = useState('');
  const [refusal, setRefusal] = useState('');
  const type = async (typed: string) => {
    // Cuts what goes beyond four digits, so a pasted "12345" is checked as "1234".
    const digits = typed.slice(0, length);
    // While a full PIN is being checked nothing more is taken.
    if (pin.length === length) return;
    setPin(digits);
    setRefusal('');
    if (digits.length < length) return;
    // Without a `refusalOf` the result is undefined and any full PIN is taken. A check that throws
    // counts as a refusal, with the error's text shown.
    const refused = await refusalOf?.(digits).catch(errorText);
    if (refused === undefined) return close(digits);
    setRefusal(refused);
    // Emptying the PIN also opens the field again, as a full one blocks typing.
    setPin('');
  };
  const text = useFieldText({ value: pin, max: length, read: digitsIn, onChange: (pin) => void type(pin) });
  return (
    <div className={css.card}>
      <h2>{title}</h2>
      <p>{hint}</p>
      <div className={css.field}>
        {Array.from({ length }, (_, index) => (
          <span key={index} data-next={index === pin.length || undefined}>
            {index < pin.length && <i />}
          </span>
        ))}
        <input
          type="password"
          inputMode="numeric"
          autoComplete="off"
          // biome-ignore lint/a11y/noAutofocus: the dialog asks for nothing else.
          autoFocus
          aria-label={title}
          {...text}
          onSelect={keepCursorAtEnd}
        />
      </div>
      <p className={css.refusal} role="alert">
        {refusal}
      </p>
      <button type="button" onClick={() => close()}>
        取消
      </button>
    </div>
  );
}
