import type { ReactNode } from 'react';
import css from './Sheet.module.css';

/** The panel of a bottom sheet, for `nav.show('sheet', …)`. */
export function Sheet({ title, children }: { title?: ReactNode; children: ReactNode }) {
  return (
    <div className={css.sheet}>
      {title && <h2 className={css.title}>{title}</h2>}
      <div className={css.body}>{children}</div>
    </div>
  );
}
