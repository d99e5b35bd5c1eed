import { debugLog, type JsonMap, parseTime, textOf } from '@/base';
import type { Packet } from './ImClient';
import { type ListParts, ServiceList } from './ServiceList';

const answerableMs = 72 * 3600_000;

interface FriendRequestsState {
  /** Friend requests received that wait for an answer and can still get one. */
  pendingApplyCount: number;
}

/** How many people wait to become the signed-in user's friends. */
export class FriendRequests extends ServiceList<FriendRequestsState> {
  constructor(parts: ListParts) {
    super(parts, { pendingApplyCount: 0 });
  }

  readonly onPacket = ({ type }: Packet): void => {
    if (type === 'friend.apply' || type === 'friend.accept') void this.refresh();
  };

  protected async load(isCurrent: () => boolean): Promise<void> {
    try {
      const applies = await this.parts.api.applyList('recv');
      if (!isCurrent()) return;
      const nowMs = this.parts.clock.now();
      this.update({ pendingApplyCount: applies.filter((apply) => isAnswerable(apply, nowMs)).length });
    } catch (error) {
      debugLog('[im]', 'applyList failed:', error);
    }
  }
}

/** Whether a friend request waits and hasn't expired. One without a readable time doesn't expire. */
export function isAnswerable(apply: JsonMap, nowMs: number): boolean {
  const createdMs = parseTime(textOf(apply.created_at)) ?? 0;
  return textOf(apply.status) === 'pending' && (createdMs <= 0 || nowMs - createdMs < answerableMs);
}
