import { Spinner } from '@/ui';
import css from './moneyPages.module.css';

/** Lies over a page while nothing there may be touched. */
export function Cover() {
  return (
    <div className={css.cover}>
      <Spinner size={36} />
    </div>
  );
}
