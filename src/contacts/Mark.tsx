import { CheckIcon } from '@/ui';
import css from './Mark.module.css';

/** Whether a row is chosen. */
export function Mark({ isOn }: { isOn: boolean }) {
  return <span className={isOn ? css.on : css.off}>{isOn && <CheckIcon size={16} />}</span>;
}
