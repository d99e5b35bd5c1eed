/*
 * Keeps its size whether on or off; the check mark, 15.4 wide in the default 22, comes only when
 * on.
 */
import { CheckIcon } from './icons';
import css from './Tick.module.css';

/** Whether something is chosen. */
export function Tick({ isOn, size = 22 }: { isOn: boolean; size?: number }) {
  return (
    <span className={isOn ? css.on : css.off} style={{ width: size, height: size }}>
      {isOn && <CheckIcon size={size * 0.7} />}
    </span>
  );
}
