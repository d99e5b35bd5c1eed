import type { CSSProperties } from 'react';
import { type Box, reactionEmoji } from './reactionBar';
import css from './VemoMomentCommentReact.module.css';

const popMs = 420;

/** The six emoji over a comment that is being held. They pop up one after the other, and the chosen one stands out. */
export function EmojiBar({ left, top, width, hovered }: Box & { hovered: number }) {
  return (
    <div className={css.bar} style={{ left, top, width }}>
      {reactionEmoji.map((emoji, at) => {
        const delay = (at / reactionEmoji.length) * 0.55 * popMs;
        const distance = hovered < 0 ? 9 : Math.abs(at - hovered);
        const [scale, lift] = distance === 0 ? [1.8, -14] : distance === 1 ? [1.25, -4] : [1, 0];
        const style = {
          animationDelay: `${delay}ms`,
          animationDuration: `${popMs - delay}ms`,
          transform: `translateY(${lift}px) scale(${scale})`,
        };
        return (
          <span key={emoji} style={style as CSSProperties}>
            {emoji}
          </span>
        );
      })}
    </div>
  );
}
