import type { ReactNode } from 'react';
import { type IconView, Page } from '@/ui';
import css from './Notice.module.css';

interface NoticeProps {
  title?: string;
  icon: IconView;
  iconColor?: string;
  heading: string;
  text: string;
  /** Below the text. */
  children?: ReactNode;
  buttons?: ReactNode;
}

/** A page that says one thing and offers what can be done about it. */
export function Notice({ title, icon: Icon, iconColor, heading, text, children, buttons }: NoticeProps) {
  return (
    <Page title={title} footer={buttons && <div className={css.buttons}>{buttons}</div>}>
      <div className={css.notice}>
        <Icon size={72} color={iconColor ?? 'var(--vemo-muted-text)'} />
        <h2>{heading}</h2>
        <p>{text}</p>
      </div>
      {children}
    </Page>
  );
}
