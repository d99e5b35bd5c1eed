import { type ReactNode, useEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { vibration } from '@/platform';
import { attachHold } from './attachHold';
import { EmojiBar } from './EmojiBar';
import { flyEmoji } from './flyEmoji';
import { type Box, chipsOf, emojiAt, placeBar, reactionEmoji } from './reactionBar';
import css from './VemoMomentCommentReact.module.css';

interface VemoMomentCommentReactProps {
  /** The comment itself. It takes the long press. */
  children: ReactNode;
  counts: ReadonlyMap<string, number>;
  /** The user's own reaction, or "". */
  myEmoji: string;
  onReact: (emoji: string) => void;
  /** The comment was held, and let go without an emoji. */
  onPlainLongPress?: () => void;
}

/** A comment that can be answered with an emoji: held, it raises a bar of six, and the finger slides to one. */
export function VemoMomentCommentReact(props: VemoMomentCommentReactProps) {
  const { children, counts, myEmoji, onReact } = props;
  const row = useRef<HTMLDivElement>(null);
  const chips = useRef<HTMLDivElement>(null);
  const [bar, setBar] = useState<(Box & { hovered: number }) | null>(null);
  const latest = useRef(props);
  latest.current = props;

  useEffect(() => {
    const element = row.current!;
    let held: { comment: Box; bar: Box; hovered: number; x: number; y: number } | null = null;
    const leave = () => {
      held = null;
      setBar(null);
    };
    return attachHold(element, {
      onStart(x, y) {
        vibration.vibrate(15);
        const page = document.body.getBoundingClientRect();
        const { left, top, width } = element.getBoundingClientRect();
        const comment = { left: left - page.left, top, width };
        const bar = placeBar(comment, { width: page.width, height: innerHeight });
        held = { comment, bar, hovered: -1, x, y };
        setBar({ ...bar, hovered: -1 });
      },
      onMove(x, y) {
        if (!held) return;
        const { left } = document.body.getBoundingClientRect();
        Object.assign(held, { x, y });
        const hovered = emojiAt(x - left, y, held.comment, held.bar);
        if (hovered === held.hovered) return;
        held.hovered = hovered;
        vibration.vibrate(5);
        setBar({ ...held.bar, hovered });
      },
      onEnd() {
        const emoji = held && reactionEmoji[held.hovered];
        const from = held && { x: held.x, y: held.y };
        leave();
        if (!emoji || !from) return latest.current.onPlainLongPress?.();
        vibration.vibrate(8);
        latest.current.onReact(emoji);
        // The chip has to be there first.
        requestAnimationFrame(() => flyEmoji(emoji, from, chips.current ?? element));
      },
      onCancel: leave,
    });
  }, []);

  const shown = chipsOf(counts);
  return (
    <div>
      <div ref={row} className={`${css.row} ${bar ? css.pressed : ''}`}>
        {children}
      </div>
      {shown.length > 0 && (
        <div ref={chips} className={css.chips}>
          {shown.map(([emoji, count]) => (
            <button
              key={emoji}
              type="button"
              data-emoji={emoji}
              className={`${css.chip} ${emoji === myEmoji ? css.mine : ''}`}
              aria-pressed={emoji === myEmoji}
              onClick={() => onReact(emoji)}
            >
              {emoji}
              <span>{count}</span>
            </button>
          ))}
        </div>
      )}
      {bar && createPortal(<EmojiBar {...bar} />, document.body)}
    </div>
  );
}
