import css from './BusyVeil.module.css';
import { Spinner } from './Spinner';

/** Covers the page around it and takes all taps. */
export function BusyVeil({ dimmed = 0 }: { dimmed?: number }) {
  return (
    <div className={css.veil} style={{ background: `rgb(0 0 0 / ${dimmed})` }}>
      <Spinner size={34} label="请稍候" />
    </div>
  );
}
