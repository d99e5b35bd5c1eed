import type { ReactNode, Ref, UIEventHandler } from 'react';
import { usePage } from '@/nav';
import { AppBar } from './AppBar';
import css from './Page.module.css';

interface PageProps {
  title?: ReactNode;
  /** Buttons at the right end of the app bar; `AppBarButton` fits there. */
  actions?: ReactNode;
  /** Stands in place of the back button; null leaves it out. */
  leading?: ReactNode;
  /** Stays in place below the scrolling body. */
  footer?: ReactNode;
  /** The palette's colour behind the body; the page background unless told otherwise. */
  background?: string;
  /** Stands in place of the app bar, such as `SearchBar`. */
  header?: ReactNode;
  /** For pages that draw the top of the screen themselves. */
  hasAppBar?: boolean;
  /** The scrolling element. */
  bodyRef?: Ref<HTMLDivElement>;
  onScroll?: UIEventHandler<HTMLDivElement>;
  bodyClassName?: string;
  children?: ReactNode;
}

/** The frame of a page: app bar with the back button, scrolling body, safe areas. */
export function Page({
  title,
  actions,
  leading,
  footer,
  background,
  header,
  hasAppBar = true,
  bodyRef,
  onScroll,
  bodyClassName = '',
  children,
}: PageProps) {
  const page = usePage();
  return (
    <div className={css.page} style={{ background }}>
      {header}
      {hasAppBar && !header && (
        <AppBar
          title={title}
          actions={actions}
          leading={leading}
          onBack={page.isRoot ? undefined : page.back}
        />
      )}
      <div
        ref={bodyRef}
        onScroll={onScroll}
        className={`${css.body} ${footer ? '' : css.last} ${bodyClassName}`}
      >
        {children}
      </div>
      {footer && <div className={css.footer}>{footer}</div>}
    </div>
  );
}
