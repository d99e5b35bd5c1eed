import type { ComponentProps, ReactNode } from 'react';
import css from './AppBar.module.css';
import { BackIcon } from './icons';

interface AppBarProps {
  title?: ReactNode;
  actions?: ReactNode;
  /** Stands in place of the back button; null leaves it out. */
  leading?: ReactNode;
  /** Without it there is no back button. */
  onBack?: () => void;
}

export function AppBar({ title, actions, leading, onBack }: AppBarProps) {
  return (
    <header className={css.bar}>
      <div className={css.side}>
        {leading === undefined ? onBack && <BackButton onClick={onBack} /> : leading}
      </div>
      <h1 className={css.title}>{title}</h1>
      <div className={`${css.side} ${css.actions}`}>{actions}</div>
    </header>
  );
}

/** A button of the app bar: an icon or one short word. */
export function AppBarButton({ className = '', ...rest }: ComponentProps<'button'>) {
  return <button type="button" {...rest} className={`${css.button} ${className}`} />;
}

/** The left-pointing chevron; `size` is the chevron's, the button is always large enough for a finger. */
export function BackButton({ size = 28, ...rest }: ComponentProps<'button'> & { size?: number }) {
  return (
    <AppBarButton aria-label="返回" {...rest}>
      <BackIcon size={size} />
    </AppBarButton>
  );
}
