import type { BubbleProps } from './bubbleTable';
import css from './lines.module.css';
import { PauseIcon, PlayIcon } from './playIcons';

/** The longer the note, the wider its bubble, up to half a minute. */
export function VoiceLine({ message, isMine, isPlaying = false, actions }: BubbleProps) {
  const { playVoice } = actions;
  const seconds = Math.max(1, message.durationSec);
  const Icon = isPlaying ? PauseIcon : PlayIcon;
  return (
    <button
      type="button"
      className={`${css.line} ${isMine ? '' : css.theirs}`}
      style={{ paddingRight: 2 * Math.min(30, seconds) + 12 }}
      aria-label={`${isPlaying ? '暂停' : '播放'}语音，${seconds}秒`}
      disabled={!playVoice}
      onClick={() => playVoice?.(message)}
    >
      <Icon size={22} />
      {seconds}"
    </button>
  );
}
