/*
 * Turns the height of a finger on a strip of entries into the entry under it. Each newly reached
 * entry is shown in a bubble and reported through onReach, and the bubble goes a moment after the
 * finger lifts. The parent decides which entry is marked as current.
 */
import { type PointerEvent, useEffect, useRef, useState } from 'react';
import { clamp } from '@/base';
import css from './TouchIndex.module.css';

interface TouchIndexProps {
  entries: readonly string[];
  current: string;
  onReach: (entry: string) => void;
}

const tapShowsMs = 400;

/** An index that follows the finger, and shows what is under it in the middle of the box around. */
export function TouchIndex({ entries, current, onReach }: TouchIndexProps) {
  const [bubble, setBubble] = useState<string>();
  const hiding = useRef(0);
  // Stops a waiting timer when the index is removed.
  useEffect(() => () => clearTimeout(hiding.current), []);

  const reach = ({ currentTarget, clientY }: PointerEvent) => {
    const { top, height } = currentTarget.getBoundingClientRect();
    if (height <= 0) return;
    // With 28 entries on 280 px, 95 px down gives entry 9. The bottom edge would give 28 and is
    // clamped to 27, as is a finger that slides beyond the strip.
    const at = clamp(Math.floor(((clientY - top) / height) * entries.length), 0, entries.length - 1);
    const entry = entries[at]!;
    // Small moves within one entry report nothing new.
    if (entry === bubble) return;
    setBubble(entry);
    onReach(entry);
  };
  const leave = () => {
    clearTimeout(hiding.current);
    hiding.current = window.setTimeout(() => setBubble(undefined), tapShowsMs);
  };
  return (
    <>
      <div
        className={css.index}
        aria-hidden="true"
        data-testid="letter-index"
        onPointerDown={(event) => {
          // A new touch cancels the hiding left from the last one, which would otherwise take its
          // bubble away.
          clearTimeout(hiding.current);
          event.currentTarget.setPointerCapture(event.pointerId);
          reach(event);
        }}
        onPointerMove={(event) => event.currentTarget.hasPointerCapture(event.pointerId) && reach(event)}
        onPointerUp={leave}
        onPointerCancel={leave}
      >
        {entries.map((entry) => (
          <span key={entry} data-current={entry === current || undefined}>
            {entry}
          </span>
        ))}
      </div>
      {bubble && <div className={css.bubble}>{bubble}</div>}
    </>
  );
}
