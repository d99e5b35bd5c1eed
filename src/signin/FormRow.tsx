import type { ComponentProps, ReactNode } from 'react';
import { onEnter } from './Field';
import css from './FormRow.module.css';

/** One line of a card: what it is at the left, its value at the right. */
export function FormRow({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className={css.row}>
      <span className={css.label}>{label}</span>
      {children}
    </div>
  );
}

interface FormInputProps extends Omit<ComponentProps<'input'>, 'onChange'> {
  onChange: (text: string) => void;
  onDone: () => void;
}

export function FormInput({ onChange, onDone, ...input }: FormInputProps) {
  return (
    <input
      type="text"
      autoCapitalize="off"
      autoCorrect="off"
      spellCheck={false}
      aria-label={input.placeholder}
      enterKeyHint="done"
      {...input}
      className={css.input}
      onChange={(event) => onChange(event.target.value)}
      onKeyDown={(event) => onEnter(event, onDone)}
    />
  );
}
