import type { JsonMap } from '@/base';
import { publicNameOf } from '@/directory';
import { GroupInfo } from '@/service';
import { chatMemberCache, conversationList, groupConversationId, groupInfoCache, groupList } from '@/session';

/** What the device knows of a group, at once. */
export function knownGroup(groupId: string): GroupInfo {
  const conversationId = groupConversationId(groupId);
  const row = conversationList.state.conversations.find(
    (other) => other.conversationId === conversationId || other.groupId === groupId,
  );
  const cached = groupInfoCache.loadSync(groupId);
  if (cached) return cached;
  const listed = groupList.state.groups.find((group) => group.groupId === groupId);
  const faces: JsonMap[] = [...chatMemberCache.loadSync(conversationId)].map(
    ([user_id, { name, avatar }]) => ({
      user_id,
      nickname: name,
      user: { nickname: name, username: name, avatar },
    }),
  );
  // Ids that nobody has: these faces can be seen, but not opened.
  const collage = (row?.memberFaces ?? []).map(
    ({ name, avatar }, at): JsonMap => ({
      user_id: -1 - at,
      nickname: name,
      user: { nickname: name, avatar },
    }),
  );
  // The collage has the members' order already; its ids would turn it round.
  const members = faces.length > 0 ? GroupInfo.sortMembers(faces, listed?.ownerId ?? 0) : collage;
  return new GroupInfo(listed ?? {}, {
    groupId,
    name: publicNameOf({ groupId }) || '群聊',
    avatar: row?.avatar || listed?.avatar || '',
    notice: row ? row.groupNotice : listed?.notice,
    noticeUpdatedAt: row?.groupNoticeUpdatedAt ?? '',
    memberCount: members.length || listed?.memberCount || 0,
    conversationId,
    adminLocks: {},
    members,
    memberAvatars: row?.memberFaces ?? listed?.memberAvatars,
  });
}
