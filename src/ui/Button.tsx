import type { ComponentProps } from 'react';
import css from './Button.module.css';
import { Spinner } from './Spinner';

interface ButtonProps extends ComponentProps<'button'> {
  /** Filled is the page's main action: green, 44 px high, as wide as there is room. */
  look?: 'filled' | 'plain' | 'danger' | 'text';
  /** Shows a spinner in place of the label and takes no presses. */
  isBusy?: boolean;
}

export function Button({
  look = 'filled',
  isBusy = false,
  className = '',
  disabled,
  children,
  ...rest
}: ButtonProps) {
  return (
    <button
      type="button"
      {...rest}
      disabled={disabled || isBusy}
      aria-busy={isBusy || undefined}
      className={`${css.button} ${css[look]} ${className}`}
    >
      {isBusy && <Spinner size={20} color="inherit" label="请稍候" className={css.spinner} />}
      <span className={isBusy ? css.hidden : undefined}>{children}</span>
    </button>
  );
}
