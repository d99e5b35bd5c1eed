import css from './lines.module.css';
import type { BubbleProps } from './messageKinds';
import { PlayIcon } from './playIcons';

/** The longer the note, the wider its bubble, up to half a minute. */
export function VoiceLine({ message, isMine }: BubbleProps) {
  const seconds = Math.max(1, message.durationSec);
  return (
    <span
      className={`${css.line} ${isMine ? '' : css.theirs}`}
      style={{ paddingRight: 2 * Math.min(30, seconds) + 12 }}
    >
      <PlayIcon size={22} />
      {seconds}"
    </span>
  );
}
