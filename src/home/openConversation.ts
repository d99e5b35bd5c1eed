/*
 * Turns a conversation into the right kind of chat: the file helper, a group or a private chat. A
 * caller with a row goes straight to that choice. A caller with just an id looks for the row,
 * refreshes the list if it is absent, and falls back on what the id itself tells.
 */
import { systemClock, withTimeLimit } from '@/base';
import type { ConversationItem } from '@/service';
import {
  chatOpen,
  conversationList,
  FileTransferHelper,
  friendList,
  groupIdOf,
  peerUidOf,
  sessionController,
  sessionEpoch,
} from '@/session';

const refreshLimitMs = 1500;

export async function openConversation(row: ConversationItem): Promise<void> {
  const { myUid } = sessionController;
  const { conversationId, displayTitle: title, peer } = row;
  if (FileTransferHelper.isHelperCid(conversationId, myUid)) return chatOpen.openFileHelper();
  if (row.chatType === 'group')
    return chatOpen.openGroup(row.groupId || groupIdOf(conversationId), title, { groupAvatar: row.avatar });
  // The row's own peer comes before the id. Without a positive uid from either, nothing is opened.
  const peerUid = peer?.id || peerUidOf(conversationId, myUid);
  if (peerUid > 0) await chatOpen.openPrivate(peerUid, title, peer?.avatar || friendOf(peerUid)?.avatar);
}

/** Opens what a notice stands for, also when the list doesn't have that conversation yet. */
export async function openById(conversationId: string): Promise<void> {
  // The epoch and the wish are both taken before the wait, so that a changed session or a later
  // tap during it stops this call.
  const epoch = sessionEpoch();
  const isLastWish = chatOpen.wish();
  const find = () => conversationList.findConversation(conversationId);
  if (!find()) {
    // On a bad network the chat opens by its id alone rather than long after the tap.
    await withTimeLimit(systemClock, refreshLimitMs, conversationList.refresh(), undefined);
  }
  if (epoch !== sessionEpoch() || !isLastWish()) return;
  // Looked up again, because the refresh may have brought the row.
  const row = find();
  if (row) return openConversation(row);
  const groupId = groupIdOf(conversationId);
  if (groupId) return chatOpen.openGroup(groupId, '群聊');
  const peerUid = peerUidOf(conversationId, sessionController.myUid);
  const friend = friendOf(peerUid);
  if (peerUid > 0) await chatOpen.openPrivate(peerUid, friend?.displayName ?? '聊天', friend?.avatar);
}

function friendOf(uid: number) {
  return friendList.findFriend(uid);
}
