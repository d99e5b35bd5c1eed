import { clamp, type JsonMap } from '@/base';

export const ringLimitMs = 55_000;

const endings = new Map([
  ['rejected', '对方已拒绝'],
  ['cancelled', '已取消'],
  ['busy', '对方忙线中'],
  ['timeout', '对方无应答'],
  ['offline', '对方不在线'],
]);

/** What the other devices of a user do with a call ends it here as well. */
export const cancelTexts: Partial<Record<string, string>> = {
  answered_elsewhere: '他人已接听',
  declined_elsewhere: '已在其他设备拒绝',
};

/** How a call ended, by the service's word for it. */
export function endingText(reason: string): string {
  return endings.get(reason) ?? '通话结束';
}

export function ringingText(data: JsonMap): string {
  if (data.peer_online === true) return '对方已上线，等待接听…';
  return data.peer_offline === true ? '对方可能不在线，继续呼叫中…' : '等待对方接听…';
}

/** An invitation without an end, or at its very end, rings as long as any. */
export function ringingMs(expireAtSec: number, nowMs: number): number {
  const leftSec = Math.floor(expireAtSec - nowMs / 1000);
  return leftSec < 1 ? ringLimitMs : clamp(leftSec * 1000, 5000, ringLimitMs);
}

export function newCallId(nowMs: number): string {
  const [random = 0] = crypto.getRandomValues(new Uint32Array(1));
  return `c${nowMs.toString(16)}${random.toString(16)}`;
}
