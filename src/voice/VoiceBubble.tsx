import { useStore } from '@/base';
import type { BubbleProps } from '@/bubbles';
import { PauseIcon, PlayIcon } from '@/ui';
import css from './VoiceBubble.module.css';
import { voicePlayer } from './voice';

/** The longer the note, the wider its bubble, up to half a minute. */
export function VoiceBubble({ message, isMine }: BubbleProps) {
  const isPlaying = useStore(voicePlayer, () => voicePlayer.isPlaying(message));
  const seconds = Math.max(1, message.durationSec);
  const Icon = isPlaying ? PauseIcon : PlayIcon;
  return (
    <span
      role="img"
      aria-label={`${isPlaying ? '暂停' : '播放'}语音，${seconds}秒`}
      className={`${css.voice} ${isMine ? '' : css.theirs}`}
      style={{ paddingRight: 2 * Math.min(30, seconds) + 12 }}
    >
      <Icon size={22} />
      {seconds}"
    </span>
  );
}
