import type { ReactNode } from 'react';
import { cutText } from '@/base';
import type { ParleyEmojiDef } from './ParleyEmojiCatalog';
import { ParleyEmojiImage } from './ParleyEmojiImage';
import { renderHits } from './renderHits';
import css from './text.module.css';
import { findEmojiAndMobiles } from './textHits';

/** More than moments and comments may have. */
const longestText = 2000;

interface ParleyEmojiTextProps {
  text: string;
  /** In px at the normal text size; 1.22 times the text around it when not given. */
  emojiSize?: number;
}

/**
 * Text with its emoji as pictures and its mobile numbers marked, in the style of the text around it. Nothing in it
 * takes taps, and a picture never makes its line higher, so it fits rows and previews as well.
 */
export function ParleyEmojiText({ text, emojiSize }: ParleyEmojiTextProps) {
  return <>{ParleyEmojiText.spans(text, emojiSize)}</>;
}

ParleyEmojiText.spans = (whole: string, emojiSize?: number): ReactNode[] => {
  const text = cutText(whole, longestText);
  return renderHits(text, findEmojiAndMobiles(text), (hit) =>
    hit.kind === 'emoji' ? (
      <InlineEmoji emoji={hit.emoji} size={emojiSize} />
    ) : (
      <span className={css.mobile}>{hit.text}</span>
    ),
  );
};

/** An emoji's picture in a line of text. */
export function InlineEmoji({ emoji, size }: { emoji: ParleyEmojiDef; size?: number }) {
  const side = size ? `${size / 100}rem` : '1.22em';
  return (
    <span className={css.inline} style={{ height: side, margin: `calc(${side} / -2) 1px` }}>
      <ParleyEmojiImage emoji={emoji} size={side} />
    </span>
  );
}
