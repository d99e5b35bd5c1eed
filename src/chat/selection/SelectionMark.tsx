/*
 * Draws a filled disc with a tick, or an empty ring.
 */
import css from './selection.module.css';

/** Stands before each row while messages are being selected. */
export function SelectionMark({ isOn }: { isOn: boolean }) {
  // The ring's radius of 9.2 and half its stroke of 1.6 make 10, the radius of the disc, so the
  // mark keeps its size when it changes.
  return (
    <svg viewBox="0 0 24 24" className={isOn ? css.marked : css.mark} fill="none" aria-hidden="true">
      {isOn ? (
        <>
          <circle cx="12" cy="12" r="10" fill="currentColor" />
          <path
            d="M7.5 12.3l3 3 6-6.2"
            stroke="#fff"
            strokeWidth="2"
            strokeLinecap="round"
            strokeLinejoin="round"
          />
        </>
      ) : (
        <circle cx="12" cy="12" r="9.2" stroke="currentColor" strokeWidth="1.6" />
      )}
    </svg>
  );
}
