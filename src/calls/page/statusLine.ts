import { minutesAndSeconds } from '@/base';
import type { CallController } from '../CallController';

type Shown = Pick<
  CallController['state'],
  'phase' | 'isVideo' | 'durationSec' | 'statusText' | 'linkHint' | 'isRestarting'
>;

/** The one line that says how the call stands. */
export function statusLine(call: Shown): string {
  const { phase, isVideo, durationSec, statusText, linkHint, isRestarting } = call;
  if (isRestarting || linkHint.includes('重连')) return linkHint || '正在重连…';
  if (phase === 'connected') {
    const duration = minutesAndSeconds(durationSec);
    if (!linkHint) return duration;
    return isVideo ? linkHint : `${duration} · ${linkHint}`;
  }
  const otherwise = phase === 'connecting' ? '正在接通…' : isVideo ? '视频通话' : '语音通话';
  return linkHint || statusText || otherwise;
}
