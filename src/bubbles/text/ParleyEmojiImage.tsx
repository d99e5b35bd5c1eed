import { useState } from 'react';
import { EmojiIcon } from '@/ui';
import type { ParleyEmojiDef } from './ParleyEmojiCatalog';
import css from './text.module.css';

interface ParleyEmojiImageProps {
  emoji: ParleyEmojiDef;
  /** Of its square, in px or as a CSS length. */
  size: number | string;
}

/** An emoji's picture, and a plain smiling face where it can't be had. Copied text holds its token. */
export function ParleyEmojiImage({ emoji, size }: ParleyEmojiImageProps) {
  const [failed, setFailed] = useState<readonly string[]>([]);
  const address = [emoji.networkUrl, emoji.cdnFallbackUrl].find((url) => url && !failed.includes(url));
  const box = { width: size, height: size };
  if (!address) {
    return (
      <span className={css.missing} style={box} role="img" aria-label={emoji.name}>
        <EmojiIcon />
      </span>
    );
  }
  return (
    <img
      className={css.emoji}
      style={box}
      src={address}
      alt={emoji.token}
      decoding="async"
      draggable={false}
      onError={() => setFailed([...failed, address])}
    />
  );
}
