/*
 * A switch without state of its own: the caller passes isOn and changes it when onToggle is
 * called.
 */
import { CheckIcon } from '@/ui';
import css from './album.module.css';

export function OriginalSwitch({ isOn, onToggle }: { isOn: boolean; onToggle: () => void }) {
  return (
    <button type="button" role="switch" aria-checked={isOn} className={css.original} onClick={onToggle}>
      <span className={css.ring}>{isOn && <CheckIcon size={14} />}</span>
      原图
    </button>
  );
}
