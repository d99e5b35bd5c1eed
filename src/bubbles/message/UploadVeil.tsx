/*
 * Draws the progress of an upload over a message, found in the outbox by the message's
 * clientMsgId.
 */
import { useStore } from '@/base';
import type { ChatMessage } from '@/service';
import { outbox } from '@/session';
import css from './UploadVeil.module.css';

/** Lies over what is being uploaded, and tells how far it has come. */
export function UploadVeil({ message }: { message: ChatMessage }) {
  const fraction = useStore(outbox.progress, ({ fractions }) => fractions[message.clientMsgId] ?? 0);
  // A media address means that the upload is over, even while the message is still being sent. A
  // negative fraction hides the veil too.
  if (message.status !== 'sending' || message.mediaUrl || fraction < 0) return null;
  // Rounding down keeps 100% for the real end: 0.996 shows as 99%.
  const percent = Math.floor(fraction * 100);
  return (
    <span
      className={css.veil}
      role="progressbar"
      aria-label="上传进度"
      aria-valuenow={percent}
      aria-valuemin={0}
      aria-valuemax={100}
    >
      <svg viewBox="0 0 44 44" aria-hidden="true">
        <circle cx="22" cy="22" r="19" />
        <circle cx="22" cy="22" r="19" pathLength="1" style={{ strokeDashoffset: 1 - fraction }} />
      </svg>
      {percent}%
    </span>
  );
}
