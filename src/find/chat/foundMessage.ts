import { intOf, type JsonMap, lineOf, textOf } from '@/base';
import { type Face, type FriendUser, MediaUrl } from '@/service';
import { isBadAvatar } from '@/ui';

/** What is known of those who may have written a message. */
export interface Writers {
  me: { id: number; avatar: string };
  findFriend: (uid: number) => Pick<FriendUser, 'displayName' | 'avatar'> | undefined;
  members: ReadonlyMap<number, Face>;
  /** The chat's name and picture stand for the other one of a private chat. */
  chat: { isGroup: boolean; title: string; avatar: string };
}

export function senderName(row: JsonMap, { me, findFriend, members, chat }: Writers): string {
  const uid = intOf(row.from_uid);
  if (uid > 0 && uid === me.id) return '我';
  return (
    lineOf(row.from_nickname).trim() ||
    findFriend(uid)?.displayName ||
    members.get(uid)?.name ||
    (chat.isGroup && uid > 0 ? `用户${uid}` : chat.title)
  );
}

export function senderAvatar(row: JsonMap, { me, findFriend, members, chat }: Writers): string {
  const uid = intOf(row.from_uid);
  const isMine = uid > 0 && uid === me.id;
  const own = isMine ? MediaUrl.resolve(me.avatar) : '';
  const known = [textOf(row.from_avatar), own, findFriend(uid)?.avatar, members.get(uid)?.avatar];
  if (uid > 0 && !isMine && !chat.isGroup) known.push(chat.avatar);
  return (
    known.map(MediaUrl.resolve).find((avatar) => avatar && (avatar === own || !isBadAvatar(avatar))) ?? ''
  );
}

const kinds: Partial<Record<string, string>> = {
  image: '图片',
  video: '视频',
  file: '文件',
  voice: '语音',
  location: '位置',
  red_packet: '红包',
  transfer: '转账',
};

/** What stands for a message without words. */
export function kindLabel(msgType: string): string {
  return `[${kinds[msgType] ?? msgType}]`;
}
