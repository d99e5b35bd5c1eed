/*
 * Opens the pay password sheet and turns its end into a single result for the caller. The entry
 * state takes the keys, talks to the password store and reports when it is done; the component
 * draws that state and closes the sheet. Closing resolves the promise, either with the digits or
 * with a plain yes or no, as the caller's options ask.
 */
import { systemClock, usePageState, useStore } from '@/base';
import { nav } from '@/nav';
import { vibration } from '@/platform';
import { CloseIcon } from '@/ui';
import { DigitKeypad } from '../amount/DigitKeypad';
import css from './PayPasswordSheet.module.css';
import type { PayPasswordPurpose, PayPasswordStore } from './PayPasswordStore';
import { type PayPasswordSheetMode, PayPinState } from './PayPinState';

export interface PayPasswordSheetOptions {
  subtitle?: string;
  /** Replaces a password that there may be. */
  forceReset?: boolean;
  /** Gives the six digits instead of true. */
  returnPin?: boolean;
  /** What the entered password opens, once. A payment needs none: it carries the password along. */
  purpose?: PayPasswordPurpose;
}

type Result = boolean | string | undefined;

/** Undefined, or false after the close button, when the user left without a password. */
export function showPayPasswordSheet(
  passwords: PayPasswordStore,
  mode: PayPasswordSheetMode,
  title: string,
  options: PayPasswordSheetOptions = {},
): Promise<Result> {
  // The label keeps the title the sheet was opened with, even when the heading changes.
  return nav.show<Result>(
    'sheet',
    (close) => <PayPasswordSheet {...{ passwords, mode, title, close }} {...options} />,
    { barrier: '#0000008a', label: title },
  );
}

interface PayPasswordSheetProps extends PayPasswordSheetOptions {
  passwords: PayPasswordStore;
  mode: PayPasswordSheetMode;
  title: string;
  close: (result: Result) => void;
}

function PayPasswordSheet({
  passwords,
  mode,
  title,
  subtitle,
  forceReset = false,
  returnPin = false,
  purpose,
  close,
}: PayPasswordSheetProps) {
  const entry = usePageState(
    () =>
      new PayPinState(
        {
          clock: systemClock,
          passwords,
          vibration,
          // With `returnPin` an entry of 123456 gives '123456', otherwise true. When there turns
          // out to be no password, `pin` is undefined and the result is undefined or false.
          done: (pin) => close(returnPin ? pin : pin !== undefined),
        },
        mode,
        title,
        forceReset,
        purpose,
      ),
  );
  // The title comes from the state, not from the props, because it changes between the first entry
  // and its confirmation.
  const { title: shownTitle, step, digits, error } = useStore(entry, (state) => state);
  // In a setup the subtitle shows for the first entry, goes for the confirmation and returns after
  // a mismatch. In `change` mode it never shows.
  const showsSubtitle = subtitle && (step === 'verify' || (step === 'set' && mode === 'setup'));
  return (
    <div className={css.sheet}>
      <header className={css.header}>
        <h2>{shownTitle}</h2>
        <button type="button" aria-label="关闭" onClick={() => close(returnPin ? undefined : false)}>
          <CloseIcon size={22} />
        </button>
      </header>
      {showsSubtitle && <p className={css.subtitle}>{subtitle}</p>}
      <div className={css.boxes} role="img" aria-label={`已输入 ${digits.length} 位`}>
        {Array.from({ length: 6 }, (_, index) => (
          <span key={index} className={css.box}>
            {index < digits.length && <i />}
          </span>
        ))}
      </div>
      <p className={css.error} role="alert">
        {error}
      </p>
      <DigitKeypad onKey={entry.onKey} />
    </div>
  );
}
