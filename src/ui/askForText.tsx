/*
 * Asks for a line of text in a dialog and hands the answer back as a promise. The card keeps the
 * draft in its own state and reports through close: submitting passes the trimmed text, cancelling
 * passes nothing.
 */
import { useState } from 'react';
import { nav } from '@/nav';
import css from './askForText.module.css';
import { LimitedField } from './LimitedField';

interface TextQuestion {
  title: string;
  value?: string;
  /**
   * Serves as placeholder and as the field's accessible name, so it has to make sense when read
   * alone.
   */
  hint: string;
  /**
   * The count beside it goes by code points: "👍" adds 1, although its string length is 2.
   */
  maxLength: number;
  confirmLabel: string;
  showsCount?: boolean;
  isPassword?: boolean;
}

/** Lets the user write one line. Gives it without the blanks around it, or undefined when the user left. */
export function askForText(question: TextQuestion): Promise<string | undefined> {
  return nav.show<string>('dialog', (close) => <TextCard {...question} close={close} />, {
    label: question.title,
    // A stray tap would take what was typed.
    dismissible: false,
  });
}

function TextCard({
  title,
  value = '',
  hint,
  maxLength,
  confirmLabel,
  showsCount = false,
  isPassword = false,
  close,
}: TextQuestion & { close: (text?: string) => void }) {
  // The given value only seeds the draft; a later change of it wouldn't reach the field.
  const [text, setText] = useState(value);
  return (
    <form
      className={css.card}
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        // Blank input gives an empty string, not undefined, so a caller can tell it from leaving.
        close(text.trim());
      }}
    >
      <div className={css.content}>
        <h2 className={css.title}>{title}</h2>
        <LimitedField
          type={isPassword ? 'password' : 'text'}
          autoComplete={isPassword ? 'current-password' : 'off'}
          autoFocus
          placeholder={hint}
          aria-label={hint}
          enterKeyHint="done"
          max={maxLength}
          value={text}
          onChange={setText}
        />
        {showsCount && (
          <p className={css.count}>
            {[...text].length}/{maxLength}
          </p>
        )}
      </div>
      <div className={css.buttons}>
        <button type="button" onClick={() => close()}>
          取消
        </button>
        <button type="submit" className={css.confirm}>
          {confirmLabel}
        </button>
      </div>
    </form>
  );
}
