/*
 * Asks for a short text in a small form and hands it to onClose once, on confirming or cancelling.
 * Both the button and the Enter key go through the same submit.
 */
import { type FormEvent, type KeyboardEvent, useState } from 'react';
import { LimitedField } from '@/ui';
import css from './TextInputDialog.module.css';

/**
 * The counter spreads the text into code points, so 🐶 counts as one although its string length is
 * two.
 */
const maxLength = 80;

/** Gives the text as typed, or nothing when it was left. */
export function TextInputDialog({ onClose }: { onClose: (text?: string) => void }) {
  const [text, setText] = useState('');
  const submit = (event: FormEvent) => {
    // Keeps the browser from sending the form and loading a page, and Enter from adding a line
    // break.
    event.preventDefault();
    onClose(text);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // While a word is being composed, Enter belongs to the input method.
    if (event.key === 'Enter' && !event.nativeEvent.isComposing && event.keyCode !== 229) submit(event);
  };
  return (
    <form className={css.card} onSubmit={submit}>
      <h2 className={css.title}>添加文字</h2>
      <LimitedField
        isMultiline
        autoFocus
        className={css.field}
        placeholder="输入文字"
        aria-label="文字"
        enterKeyHint="done"
        rows={1}
        max={maxLength}
        value={text}
        onChange={setText}
        onKeyDown={onKeyDown}
      />
      <span className={css.count}>
        {[...text].length}/{maxLength}
      </span>
      <div className={css.buttons}>
        <button type="button" onClick={() => onClose()}>
          取消
        </button>
        <button type="submit" className={css.confirm}>
          确定
        </button>
      </div>
    </form>
  );
}
