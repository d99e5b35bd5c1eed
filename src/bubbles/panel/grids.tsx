import { memo } from 'react';
import { ParleyEmojiCatalog, type ParleyEmojiDef } from '../text/ParleyEmojiCatalog';
import { ParleyEmojiImage } from '../text/ParleyEmojiImage';
import css from './panel.module.css';

const unicodeEmoji =
  `😀 😁 😂 🤣 😃 😄 😅 😆 😉 😊 😋 😎 😍 😘 😗 😙 😚 🙂 🤗 🤔 😐 😑 😶 🙄 😏 😣 😥 😮 🤐 😯 😪 😫 😴 😌 😛 😜 😝 🤤 😒 😓 😔 😕 🙃 🤑 😲 ☹️
   🙁 😖 😞 😟 😤 😢 😭 😦 😧 😨 😩 🤯 😬 😰 😱 🥵 🥶 😳 🤪 😵 😡 😠 🤬 😷 👍 👎 👏 🙏 💪 ✌️ 👌 🤝 👋 ❤️ 💔 💯 🔥 ⭐ 🎉 🎊 ✨ 🌟 💤 💢`.split(
    /\s+/,
  );

/** All pictures load with the grid, so that none is missing when it is scrolled. */
export const ParleyClassicEmojiGrid = memo(function ParleyClassicEmojiGrid({
  onPick,
}: {
  onPick: (emoji: ParleyEmojiDef) => void;
}) {
  return (
    <div className={css.classicGrid}>
      {ParleyEmojiCatalog.all.map((emoji) => (
        <button
          key={emoji.name}
          type="button"
          className={css.cell}
          aria-label={emoji.name}
          onClick={() => onPick(emoji)}
        >
          <ParleyEmojiImage emoji={emoji} size={32} />
        </button>
      ))}
    </div>
  );
});

export const UnicodeEmojiGrid = memo(function UnicodeEmojiGrid({
  onEmoji,
}: {
  onEmoji: (text: string) => void;
}) {
  return (
    <div className={css.unicodeGrid}>
      {unicodeEmoji.map((text) => (
        <button key={text} type="button" className={css.cell} onClick={() => onEmoji(text)}>
          {text}
        </button>
      ))}
    </div>
  );
});
