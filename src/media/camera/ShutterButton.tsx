/*
 * Tells a tap from a hold with one timer: press.timer is non-zero from the press until the hold
 * begins, and release reads it to learn which of the two has ended. Lifting after 200 ms calls
 * onTap; after 250 ms the timer calls onHoldStart, and the later lift calls onHoldEnd. The parent
 * answers through isActive, which changes the look and blocks new presses.
 */
import { type PointerEvent, useEffect, useRef } from 'react';
import css from './ChatCameraPage.module.css';

const holdMs = 250;

interface ShutterButtonProps {
  /** Recording, or about to. */
  isActive: boolean;
  /** The ring fills while it is true. */
  isRecording: boolean;
  isEnabled: boolean;
  onTap: () => void;
  onHoldStart: () => void;
  /**
   * Can also come without a hold, when a press that wasn't accepted is lifted, so the receiver has
   * to bear that.
   */
  onHoldEnd: () => void;
}

/** A tap takes a photo; holding it records. */
export function ShutterButton(props: ShutterButtonProps) {
  const { isActive, isRecording, isEnabled, onTap, onHoldStart, onHoldEnd } = props;
  const press = useRef({ pointer: undefined as number | undefined, timer: 0 }).current;
  useEffect(() => () => clearTimeout(press.timer), [press]);

  /** Whether the finger left before the hold began. */
  const release = () => {
    const wasShort = press.timer !== 0;
    clearTimeout(press.timer);
    press.timer = 0;
    press.pointer = undefined;
    return wasShort;
  };
  const isOther = ({ pointerId }: PointerEvent) => press.pointer !== undefined && press.pointer !== pointerId;

  return (
    <button
      type="button"
      aria-label="拍摄"
      className={isActive ? css.recording : css.shutter}
      onPointerDown={(event) => {
        if (!isEnabled || isActive) return;
        // The lift then reaches the button even when the finger has slid off it; otherwise a
        // recording would miss its end.
        event.currentTarget.setPointerCapture(event.pointerId);
        press.pointer = event.pointerId;
        press.timer = window.setTimeout(() => {
          press.timer = 0;
          onHoldStart();
        }, holdMs);
      }}
      onPointerUp={(event) => {
        if (isOther(event)) return;
        if (!release()) onHoldEnd();
        else if (isEnabled) onTap();
      }}
      onPointerCancel={(event) => {
        // A cancelled short press takes no photo; only a begun hold is ended.
        if (!isOther(event) && !release()) onHoldEnd();
      }}
      onContextMenu={(event) => event.preventDefault()}
      onKeyDown={({ key, repeat }) => {
        // The keys only take photos, and a key held down takes just one.
        if ((key === 'Enter' || key === ' ') && !repeat && isEnabled && !isActive) onTap();
      }}
    >
      <svg viewBox="0 0 108 108" aria-hidden="true">
        {isActive ? (
          <>
            <circle cx="54" cy="54" r="46" className={css.ring} strokeWidth="5" />
            {isRecording && <circle cx="54" cy="54" r="46" pathLength="1" className={css.progress} />}
            <rect x="36" y="36" width="36" height="36" rx="8" fill="#e64340" />
          </>
        ) : (
          <>
            <circle cx="54" cy="54" r="39" className={css.ring} strokeWidth="4" />
            <circle cx="54" cy="54" r="31" fill="#fff" />
          </>
        )}
      </svg>
    </button>
  );
}
