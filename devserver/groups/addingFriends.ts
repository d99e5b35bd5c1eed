import { rows } from '../query';
import type { JsonMap, Service } from '../Service';
import { manageDefaults } from './group';

interface SharedGroup {
  id: string;
  manage: JsonMap;
  my_role: string;
  their_role: string;
}

/** The groups in which both are, as `uid` sees them. */
export function sharedGroups(service: Service, uid: number, other: number): SharedGroup[] {
  return rows<SharedGroup>(
    service.db,
    `SELECT g.id, g.manage, a.role AS my_role, b.role AS their_role
     FROM group_members a JOIN group_members b ON b.group_id = a.group_id JOIN groups g ON g.id = a.group_id
     WHERE a.uid = ? AND b.uid = ?`,
    [uid, other],
  ).map((group) => ({ ...group, manage: { ...manageDefaults, ...JSON.parse(String(group.manage)) } }));
}

/** A group that forbids it may exempt its owner and its admins. */
export function mayAddEachOther({ manage, my_role, their_role }: SharedGroup): boolean {
  return (
    manage.forbid_add_friend !== true ||
    my_role === 'owner' ||
    (their_role === 'owner' && manage.owner_except_add === true) ||
    ((my_role === 'admin' || their_role === 'admin') && manage.admin_except_add === true)
  );
}
