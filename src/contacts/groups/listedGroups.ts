import type { ConversationItem, GroupInfo } from '@/service';
import { groupConversationId } from '@/session';

export const groupFilters = ['全部', '群主', '管理员'] as const;
export type GroupFilter = (typeof groupFilters)[number];

const roleOf: Record<GroupFilter, string | undefined> = { 全部: undefined, 群主: 'owner', 管理员: 'admin' };

/** The groups that the user saved to the contacts, or all while none is saved, as far as filter and search let them. */
export function listedGroups(
  groups: readonly GroupInfo[],
  conversations: readonly ConversationItem[],
  filter: GroupFilter,
  query: string,
): GroupInfo[] {
  const saved = groups.filter(({ groupId }) => {
    const id = groupId.startsWith('g_') ? groupId : groupConversationId(groupId);
    return conversations.find((row) => row.conversationId === id || row.groupId === groupId)?.saved;
  });
  const role = roleOf[filter];
  const wanted = query.trim().toLowerCase();
  return (saved.length > 0 ? saved : groups).filter(
    (group) => (!role || group.role === role) && group.name.toLowerCase().includes(wanted),
  );
}
