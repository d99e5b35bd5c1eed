/*
 * Offers a fixed set of emoji as buttons and hands the one pressed to onPick.
 */
import css from './EmojiPickerSheet.module.css';

/**
 * 👋 stands here twice, so the buttons are keyed by index.
 */
const emoji =
  '😀 😂 🥰 😎 🤔 😭 👍 🙏 🎉 ❤️ 🔥 ✨ 🌹 🍺 🎂 💯 😡 🤣 🥺 👋 🐻 🐶 🐱 👋 💪 🤝 👏 🙈 😱 🥳'.split(' ');

export function EmojiPickerSheet({ onPick }: { onPick: (emoji: string) => void }) {
  return (
    <div className={css.sheet}>
      {emoji.map((one, index) => (
        <button key={index} type="button" onClick={() => onPick(one)}>
          {one}
        </button>
      ))}
    </div>
  );
}
