import { type ReactNode, useEffect, useRef } from 'react';
import { LoginBubbleBackground } from '@/ui';
import css from './SignInFrame.module.css';

/** A signed-out page: bubbles behind, a bar with one button, and the free height. */
export function SignInFrame({ leading, children }: { leading?: ReactNode; children: ReactNode }) {
  return (
    <div data-theme="light" className={css.frame}>
      <LoginBubbleBackground>
        <div className={css.screen}>
          {leading && <div className={css.bar}>{leading}</div>}
          {children}
        </div>
      </LoginBubbleBackground>
    </div>
  );
}

interface SignInFormProps {
  /** Stays in place below the scrolling fields. */
  footer: ReactNode;
  onSubmit: () => void;
  children: ReactNode;
}

export function SignInForm({ footer, onSubmit, children }: SignInFormProps) {
  const form = useRef<HTMLFormElement>(null);
  // When the keyboard takes its room, the field that it is for has to stay in sight.
  useEffect(() => {
    const observer = new ResizeObserver(() => {
      const field = document.activeElement;
      if (field !== form.current && form.current!.contains(field))
        field!.scrollIntoView({ block: 'nearest' });
    });
    observer.observe(form.current!);
    return () => observer.disconnect();
  }, []);

  return (
    <form
      ref={form}
      className={css.form}
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        onSubmit();
      }}
    >
      <div className={css.scroll}>
        <div className={css.column}>{children}</div>
      </div>
      <div className={css.footer}>{footer}</div>
    </form>
  );
}

export function ErrorLine({ error }: { error: string | null }) {
  return (
    <p role="alert" className={css.error}>
      {error}
    </p>
  );
}
