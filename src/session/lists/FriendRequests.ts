import { type JsonMap, parseServiceTime, parseTime, textOf } from '@/base';
import type { Packet } from '../link/ImClient';
import { type ListParts, ServiceList } from './ServiceList';

const answerableMs = 72 * 3600_000;

interface FriendRequestsState {
  /** Friend requests received that wait for an answer and can still get one. */
  pendingApplyCount: number;
}

/** How many people wait to become the signed-in user's friends. */
export class FriendRequests extends ServiceList<FriendRequestsState> {
  constructor(parts: ListParts) {
    super('applyList', parts, { pendingApplyCount: 0 });
  }

  readonly onPacket = ({ type }: Packet): void => {
    if (type === 'friend.apply' || type === 'friend.accept') void this.refresh();
  };

  protected async load(isCurrent: () => boolean): Promise<void> {
    const applies = await this.parts.api.applyList('recv');
    if (!isCurrent()) return;
    const nowMs = this.parts.clock.now();
    this.update({ pendingApplyCount: applies.filter((apply) => isAnswerable(apply, nowMs)).length });
  }
}

/** 0 when it can't be read. */
export function applyTimeMs(apply: JsonMap): number {
  const text = textOf(apply.created_at);
  return Math.max(0, parseTime(text) ?? parseServiceTime(text) ?? 0);
}

/** Whether a request of that time can still be answered. One without a readable time doesn't expire. */
export function isFresh(atMs: number, nowMs: number): boolean {
  return atMs <= 0 || nowMs - atMs < answerableMs;
}

/** Whether a friend request waits and hasn't expired. */
export function isAnswerable(apply: JsonMap, nowMs: number): boolean {
  return textOf(apply.status) === 'pending' && isFresh(applyTimeMs(apply), nowMs);
}
