import { PlusIcon } from '@/ui';
import css from './AddCell.module.css';

/** The last cell after people: brings more of them in. */
export function AddCell({ label, onTap }: { label: string; onTap: () => void }) {
  return (
    <button type="button" className={css.cell} aria-label={label} onClick={onTap}>
      <svg width="52" height="52" aria-hidden="true">
        <rect x="0.5" y="0.5" width="51" height="51" rx="5" fill="none" strokeDasharray="4 3" />
      </svg>
      <PlusIcon size={28} />
    </button>
  );
}
