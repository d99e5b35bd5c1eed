/*
 * Reads names and chats out of search results, whose fields may be missing or of another type than
 * expected. One function labels a friend; the other works out from the ids in a message which chat
 * it belongs to, as seen by the signed-in user.
 */
import { firstOf, intOf, type JsonMap, lineOf, textOf } from '@/base';
import { MediaUrl } from '@/service';
import { FileTransferHelper } from '@/session';

export function friendName(friend: JsonMap): string {
  return lineOf(friend.remark).trim() || lineOf(firstOf(friend, 'nickname', 'username', 'id'));
}

export interface MessageChat {
  kind: 'file-helper' | 'group' | 'private' | 'unknown';
  name: string;
  avatar: string;
  groupId: string;
  peerUid: number;
}

/** The chat that a found message stands in. */
export function chatOf(message: JsonMap, myUid: number): MessageChat {
  const isGroup = message.chat_type === 'group';
  const groupId = isGroup ? textOf(message.group_id) : '';
  const fromUid = intOf(message.from_uid);
  // A peer_uid above 0 wins. Otherwise the peer is whoever isn't the user: with myUid 1, a message
  // from 1 to 42 gives 42, and one from 7 to 1 gives 7.
  const peerUid =
    Math.max(0, intOf(message.peer_uid)) || (fromUid === myUid ? intOf(message.to_uid) : fromUid);
  const common = { groupId, peerUid };
  // Has to come before the choice by ids: a helper message can carry the user's own uid as its
  // peer, and would then pass for a private chat with oneself.
  if (FileTransferHelper.isHelperCid(textOf(message.conversation_id), myUid))
    return { ...common, kind: 'file-helper', name: FileTransferHelper.title, avatar: '' };
  const [name, avatar, ifUnnamed] = isGroup
    ? [message.group_name, message.group_avatar, '群聊']
    : [message.peer_name, message.peer_avatar, '聊天'];
  return {
    ...common,
    kind: groupId ? 'group' : peerUid > 0 ? 'private' : 'unknown',
    name: lineOf(name).trim() || ifUnnamed,
    avatar: MediaUrl.resolve(textOf(avatar)),
  };
}
