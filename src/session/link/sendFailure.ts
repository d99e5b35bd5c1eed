import { isMap, type JsonMap, textOf } from '@/base';
import type { ChatMessage } from '@/service';
import type { Packet } from './ImLink';

const verifyHints = ['朋友验证', '还不是他', '还不是好友'];

/** Whether a message was refused because the peer isn't a friend. */
export function needsFriendVerify({ msg, data }: Packet): boolean {
  const code = isMap(data) ? textOf(data.error_code).trim() : '';
  return code === 'need_friend_verify' || verifyHints.some((hint) => textOf(msg).includes(hint));
}

/** The row says why. `needFriendVerify` offers to ask the peer for friendship. */
export function asFailed(message: ChatMessage, needFriendVerify: boolean, reason = ''): ChatMessage {
  const why = needFriendVerify ? { need_friend_verify: true } : { failed_because: reason };
  return message.copyWith({ status: 'failed', content: { ...message.content, ...why } });
}

/** What a message says without the failure of its last try, also when it goes on to somebody else. */
export function withoutFailure({ need_friend_verify: _, failed_because: __, ...content }: JsonMap): JsonMap {
  return content;
}

/** What the service's reason for refusing a recall means to the user. */
export function refusalText(reason: string, isGroup: boolean): string {
  if (reason.includes('timeout')) return '已超过撤回时限';
  if (reason.includes('only sender') || reason.includes('group admin'))
    return isGroup ? '无权撤回该消息' : '只能撤回自己的消息';
  if (reason.includes('not found')) return '消息不存在或已删除';
  return reason || '撤回失败';
}
