import { useState } from 'react';
import { LimitedField } from '@/ui';
import css from './AppealCard.module.css';

/** Takes what the user has to say against a complaint; it may be nothing. */
export function AppealCard({ initialText, close }: { initialText: string; close: (text?: string) => void }) {
  const [text, setText] = useState(initialText);
  return (
    <div className={css.card}>
      <h2>申诉</h2>
      <LimitedField
        isMultiline
        autoFocus
        rows={4}
        max={500}
        placeholder="请填写申诉说明"
        aria-label="申诉说明"
        value={text}
        onChange={setText}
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
