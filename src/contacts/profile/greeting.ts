import type { UserSession } from '@/service';

interface Meeting {
  groupId?: string;
  source?: string;
}

/** Where the service is told that somebody was found. */
export function sourceOf({ groupId = '', source = '' }: Meeting): string {
  return groupId ? 'group' : source.trim() || 'other';
}

/** The words of a friend request, after where the two met. */
export function greetingFor(meeting: Meeting, groupName: string, me: UserSession | null): string {
  const source = sourceOf(meeting);
  const name = me?.nickname.trim() || me?.username.trim() || '朋友';
  if (source === 'qr') return '我是通过二维码添加你的';
  if (source !== 'group') return '你好，加个好友';
  return groupName ? `我是群聊 “ ${groupName} ” 的 ${name}` : `我是群聊里的${name}`;
}
