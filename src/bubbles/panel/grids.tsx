/*
 * Draws the two grids of the emoji panel, one of catalog pictures and one of plain characters.
 * Both cut their list to the length that useCellsByNow has reached and make each entry a button
 * that hands it to the callback. They are memoized, so a parent should pass a stable callback, or
 * the grid renders again with it.
 */
import { memo, useEffect, useState } from 'react';
import { systemClock } from '@/base';
import { ParleyEmojiCatalog, type ParleyEmojiDef } from '../text/ParleyEmojiCatalog';
import { ParleyEmojiImage } from '../text/ParleyEmojiImage';
import css from './panel.module.css';

const unicodeEmoji =
  `😀 😁 😂 🤣 😃 😄 😅 😆 😉 😊 😋 😎 😍 😘 😗 😙 😚 🙂 🤗 🤔 😐 😑 😶 🙄 😏 😣 😥 😮 🤐 😯 😪 😫 😴 😌 😛 😜 😝 🤤 😒 😓 😔 😕 🙃 🤑 😲 ☹️
   🙁 😖 😞 😟 😤 😢 😭 😦 😧 😨 😩 🤯 😬 😰 😱 🥵 🥶 😳 🤪 😵 😡 😠 🤬 😷 👍 👎 👏 🙏 💪 ✌️ 👌 🤝 👋 ❤️ 💔 💯 🔥 ⭐ 🎉 🎊 ✨ 🌟 💤 💢`.split(
    /\s+/,
  );

const cellsPerStep = 14;
const frameMs = 16;

/**
 * How many of a grid's cells to build by now. Two hundred at once would hold up the tap that opens the panel, so
 * they follow frame by frame, in steps too short to be felt.
 */
function useCellsByNow(count: number): number {
  const [built, setBuilt] = useState(0);
  useEffect(() => {
    // The changed `built` runs the effect again, which sets the next timer; what `after` returns
    // is the effect's cleanup. For 109 emoji, eight steps reach 112 and the chain stops, and slice
    // accepts a bound past the end.
    if (built < count) return systemClock.after(frameMs, () => setBuilt(built + cellsPerStep));
  }, [built, count]);
  return built;
}

export const ParleyClassicEmojiGrid = memo(function ParleyClassicEmojiGrid({
  onPick,
}: {
  onPick: (emoji: ParleyEmojiDef) => void;
}) {
  const built = useCellsByNow(ParleyEmojiCatalog.all.length);
  return (
    <div className={css.classicGrid}>
      {ParleyEmojiCatalog.all.slice(0, built).map((emoji) => (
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
  const built = useCellsByNow(unicodeEmoji.length);
  return (
    <div className={css.unicodeGrid}>
      {unicodeEmoji.slice(0, built).map((text) => (
        <button key={text} type="button" className={css.cell} onClick={() => onEmoji(text)}>
          {text}
        </button>
      ))}
    </div>
  );
});
