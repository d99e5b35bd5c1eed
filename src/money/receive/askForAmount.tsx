/*
 * Asks for an amount in a sheet and gives back the typed text unparsed, leaving it to the caller
 * to check it. The form holds the text while it is edited, and either button ends the sheet
 * through the same close callback.
 */
import { useState } from 'react';
import { nav } from '@/nav';
import { Button, Sheet, useFieldText, useReplacedText } from '@/ui';
import { longestAmount } from '../amount/amountText';
import css from './askForAmount.module.css';

/** Gives an amount in yuan as it was typed, empty for none, or undefined when the user left. */
export function askForAmount(amount: string): Promise<string | undefined> {
  return nav.show<string>(
    'sheet',
    (close) => (
      <Sheet title="收款设置">
        <AmountForm amount={amount} close={close} />
      </Sheet>
    ),
    { label: '收款设置' },
  );
}

function AmountForm({ amount, close }: { amount: string; close: (text: string) => void }) {
  // The passed amount is only the starting value, so edits stay in the form until it is submitted.
  const [text, setText] = useState(amount);
  return (
    <form
      className={css.form}
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew. Handling
        // submit, not a click, lets the keyboard's enter key confirm too.
        event.preventDefault();
        close(text);
      }}
    >
      <label className={css.field}>
        ¥
        <input
          // biome-ignore lint/a11y/noAutofocus: the sheet asks for nothing else.
          autoFocus
          inputMode="decimal"
          enterKeyHint="done"
          placeholder="收款金额（可不填）"
          {...useFieldText({ value: text, max: longestAmount, onChange: setText })}
          {...useReplacedText()}
        />
      </label>
      <div className={css.buttons}>
        <Button look="plain" className={css.clear} onClick={() => close('')}>
          清除金额
        </Button>
        <Button type="submit">确定</Button>
      </div>
    </form>
  );
}
