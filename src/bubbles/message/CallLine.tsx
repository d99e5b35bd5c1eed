/*
 * Renders the line that a call leaves in a chat: an icon for its medium, and a text that depends
 * on how it ended and who reads it.
 */
import { intOf, minutesAndSeconds, textOf } from '@/base';
import type { ChatMessage } from '@/service';
import { PhoneIcon, VideoIcon } from '@/ui';
import css from './lines.module.css';
import type { BubbleProps } from './messageKinds';

/** How a call ended: as its caller reads it, and as the other side does. */
const endings = new Map([
  ['cancelled', ['已取消', '对方已取消']],
  ['rejected', ['对方已拒绝', '已拒绝']],
  ['busy', ['忙线未接听', '忙线未接听']],
  ['missed', ['对方无应答', '未接听']],
  ['failed', ['未接通', '未接通']],
]);

export function callText({ content }: ChatMessage, isMine: boolean): string {
  const status = textOf(content.status, 'completed');
  const seconds = intOf(content.duration);
  // A completed call without a length has no entry in `endings`, so it ends up as plain '视频通话' or
  // '语音通话', as an unknown status does.
  if (status === 'completed' && seconds > 0) return `通话时长 ${minutesAndSeconds(seconds)}`;
  // The first text is the caller's: 'missed' reads '对方无应答' there and '未接听' on the other side.
  return endings.get(status)?.[isMine ? 0 : 1] ?? (content.media === 'video' ? '视频通话' : '语音通话');
}

export function CallLine({ message, isMine }: BubbleProps) {
  const Icon = message.content.media === 'video' ? VideoIcon : PhoneIcon;
  return (
    <span className={`${css.line} ${isMine ? '' : css.theirs}`}>
      <Icon size={20} />
      {callText(message, isMine)}
    </span>
  );
}
