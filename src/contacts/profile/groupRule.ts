import { intOf, lineOf, textOf } from '@/base';
import type { GroupInfo } from '@/service';

/** What a group says about one of its members: their name there, and whether the viewer may not befriend them. */
export function groupRuleFor(group: GroupInfo, uid: number, myUid: number) {
  const member = group.members.find((record) => intOf(record.user_id) === uid);
  const role = group.ownerId === uid ? 'owner' : textOf(member?.role, 'member');
  const isOwner = group.role === 'owner' || (myUid > 0 && group.ownerId === myUid);
  const adminsMay = group.manageBool('admin_except_add');
  const isExempt =
    isOwner ||
    (group.role === 'admin' && adminsMay) ||
    (role === 'owner' && group.manageBool('owner_except_add', true)) ||
    (role === 'admin' && adminsMay);
  return {
    groupNickname: lineOf(member?.nickname).trim(),
    isForbidden: group.manageBool('forbid_add_friend') && !isExempt,
  };
}
