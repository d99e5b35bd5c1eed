/*
 * A controlled checkbox with an optional text inside its label.
 */
import type { ReactNode } from 'react';
import css from './AgreeBox.module.css';

interface AgreeBoxProps {
  checked: boolean;
  onChange: (checked: boolean) => void;
  'aria-label'?: string;
  /** Text that ticks the box, too. */
  children?: ReactNode;
}

/**
 * `onChange` is taken out because callers expect a boolean, not an event. `checked` and the label
 * go through in `rest`.
 */
export function AgreeBox({ onChange, children, ...rest }: AgreeBoxProps) {
  return (
    <label className={css.label}>
      <input
        type="checkbox"
        className={css.box}
        {...rest}
        onChange={(event) => onChange(event.target.checked)}
      />
      {children}
    </label>
  );
}
