/*
 * Works out the title, text and picture of a message's notice from the message and what is known
 * around it. The parts share the order in which a sender is looked up, friends before members, and
 * each falls back to something general when nothing is known.
 */
import { clamp, firstOf, lineOf } from '@/base';
import type { ChatMessage, ConversationItem, Face, FriendUser } from '@/service';

/** What is known of a message's surroundings. */
interface NoticeContext {
  myUid: number;
  row?: ConversationItem;
  friends: readonly FriendUser[];
  /** The last known members of the conversation. */
  faces: ReadonlyMap<number, Face>;
}

interface NoticeStyle {
  showMessageDetail: boolean;
  displayMode: string;
}

export function noticeTitle(message: ChatMessage, context: NoticeContext): string {
  return context.row?.displayTitle || (message.isGroup ? '群聊' : senderName(message, context));
}

export function noticeBody(
  message: ChatMessage,
  context: NoticeContext,
  { showMessageDetail, displayMode }: NoticeStyle,
): string {
  const { row, myUid } = context;
  const count = noticeCount(row);
  // Three unread messages give "[3条]" in front; a single one gives no prefix.
  const several = count > 1 ? `[${count}条]` : '';
  if (!showMessageDetail || displayMode === 'hidden')
    return several ? `${several}你收到新消息` : '你收到一条新消息';
  const isGroup = message.isGroup || row?.chatType === 'group';
  // In a chat that isn't a group, the row's title names the other person; a group's title would
  // not tell who wrote.
  const name = (row && row.chatType !== 'group' && row.displayTitle) || senderName(message, context);
  if (displayMode === 'name_only') return several ? `${several}${name} 发来消息` : `${name} 发来一条消息`;
  const text = message.previewTextFor(myUid).trim() || '[消息]';
  // A lone message outside a group shows just its text, without the name.
  return several || isGroup ? `${several}${name} : ${text}` : text;
}

/** The picture of the conversation, else of the sender; may be empty. */
export function noticeAvatar(message: ChatMessage, { row, friends, faces }: NoticeContext): string {
  const candidates = [
    row?.chatType === 'group' ? row.avatar : row?.peer?.avatar,
    friends.find((friend) => friend.id === message.fromUid)?.avatar,
    faces.get(message.fromUid)?.avatar,
  ];
  // Skips blank addresses as well as missing ones.
  return candidates.find((avatar) => avatar?.trim()) ?? '';
}

function noticeCount(row?: ConversationItem): number {
  if (!row) return 1;
  // A muted conversation counts its mentions only. The lower bound makes a row that still says 0
  // count as one message.
  return clamp(row.muted ? row.mentionUnread : row.unread, 1, 9999);
}

function senderName({ fromUid, content }: ChatMessage, { friends, faces }: NoticeContext): string {
  return (
    friends.find((friend) => friend.id === fromUid)?.displayName ||
    faces.get(fromUid)?.name.trim() ||
    lineOf(firstOf(content, 'from_name', 'nickname')).trim() ||
    '新消息'
  );
}
