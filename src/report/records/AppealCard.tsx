import { useState } from 'react';
import css from './AppealCard.module.css';

/** Takes what the user has to say against a complaint; it may be nothing. */
export function AppealCard({ close }: { close: (text?: string) => void }) {
  const [text, setText] = useState('');
  return (
    <div className={css.card}>
      <h2>申诉</h2>
      <textarea
        // biome-ignore lint/a11y/noAutofocus: the dialog asks for nothing else.
        autoFocus
        rows={4}
        maxLength={500}
        placeholder="请填写申诉说明"
        aria-label="申诉说明"
        value={text}
        onChange={(event) => setText(event.target.value)}
      />
      <div className={css.buttons}>
        <button type="button" onClick={() => close()}>
          取消
        </button>
        <button type="button" onClick={() => close(text)}>
          提交
        </button>
      </div>
    </div>
  );
}
