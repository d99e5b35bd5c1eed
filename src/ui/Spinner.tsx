/*
 * Renders an empty span, sized and coloured inline, that screen readers know by its label.
 */
import css from './Spinner.module.css';

interface SpinnerProps {
  size?: number;
  /**
   * Left out, no inline colour is set and the stylesheets decide.
   */
  color?: string;
  label?: string;
  className?: string;
}

/** A turning ring for what takes a moment. */
export function Spinner({ size = 28, color, label = '加载中', className = '' }: SpinnerProps) {
  return (
    <span
      className={`${css.spinner} ${className}`}
      style={{ width: size, height: size, color }}
      role="progressbar"
      aria-label={label}
    />
  );
}
