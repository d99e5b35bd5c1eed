/*
 * Decides whether a message may be recalled: first by its kind and id, then by the chat, then by
 * who asks and how old it is.
 */
import { parseInstant } from '@/base';
import type { ChatMessage } from '@/service';
import type { ChatGroup } from './ChatGroup';
import type { ChatIdentity } from './ChatIdentity';

const localPrefixes = ['c_', 'local_', 'loc_', 'card_', 'fav_'];

function isServerMsgId(id: string): boolean {
  return id !== '' && !localPrefixes.some((prefix) => id.startsWith(prefix));
}

export const isManagerOf = (chat: ChatIdentity, group: ChatGroup) =>
  chat.isGroup && (group.isManager || group.isOwner);

/** Whether the kind and state of a message allow a recall at all. Money, calls and tips are records. */
export function isRecallable(message: ChatMessage): boolean {
  const isRecord = message.isSystem || message.isRedPacket || message.isTransfer || message.isCall;
  return !message.isRecalled && !isRecord && isServerMsgId(message.msgId);
}

export function canRecall(
  message: ChatMessage,
  chat: ChatIdentity,
  group: ChatGroup,
  nowMs: number,
): boolean {
  if (!isRecallable(message) || chat.myUid < 1 || message.fromUid < 1) return false;
  // A message that names no group passes; a differing group id is what gets refused.
  if (chat.isGroup && message.groupId && message.groupId !== chat.groupId) return false;
  // Has to come before the check of author and age, as managers are bound by neither.
  if (isManagerOf(chat, group)) return true;
  return message.fromUid === chat.myUid && isWithin(group.recallLimitSec, message.createdAt, nowMs);
}

function isWithin(limitSec: number, createdAt: string, nowMs: number): boolean {
  const createdMs = parseInstant(createdAt);
  // Whole seconds count: with a limit of 180, an age of 180.999 s is cut to 180 and passes, 181 s
  // doesn't. An unreadable time passes too.
  return createdMs === undefined || Math.trunc((nowMs - createdMs) / 1000) <= limitSec;
}
