/*
 * Lists the admins of a group and lets them be added or removed. The list is not kept separately:
 * it is filtered by role from the members of the group that the OpenGroup store holds. Both add
 * and remove send their role change through open.change, and the page draws whatever group the
 * store holds afterwards.
 */
import { type JsonMap, longToastMs, usePageState, useStore } from '@/base';
import { type GroupInfo, imApi } from '@/service';
import { LoadState, Page, PlusIcon, showVemoConfirmDialog, VemoAvatar, VemoToast } from '@/ui';
import { memberAvatar, memberName, memberUid } from '../members';
import { OpenGroup } from '../OpenGroup';
import { pickMember } from '../pick/pickMember';
import { useGroupEnd } from '../useGroupEnd';
import css from './GroupAdminsPage.module.css';

/**
 * At this number the row for adding disappears. The rules below spell out the same limit as text,
 * so the two must be changed together.
 */
const mostAdmins = 3;
const rules = [
  '管理员可协助群主管理群聊，拥有发布群公告、移除群成员等能力。',
  '只有群主具备设置管理员、解散群聊的能力。',
  '最多可设置3个管理员。',
];

/** Whom the owner has made an admin. */
export function GroupAdminsPage({ groupId, group: known }: { groupId: string; group?: GroupInfo }) {
  useGroupEnd(groupId);
  // A group handed in by the caller can be drawn at once. The loading state appears only while
  // there is none.
  const open = usePageState(() => new OpenGroup(groupId, known));
  const { group, isLoading } = useStore(open, (state) => state);
  const members = group?.members ?? [];
  const admins = members.filter(({ role }) => role === 'admin');

  const add = async () => {
    // Before a group is there, members is empty and so is this list. The owner's id then falls
    // back to 0 in the call below.
    const candidates = members.filter(({ role }) => role !== 'owner' && role !== 'admin');
    const uid = await pickMember(candidates, [group?.ownerId ?? 0, ...admins.map(memberUid)]);
    // Without a picked id no request is made, and the toast waits for change to report success.
    if (uid && (await open.change(() => imApi.setGroupMemberRole(groupId, uid, 'admin'))))
      VemoToast.show('已设为管理员', longToastMs);
  };
  const remove = async (member: JsonMap) => {
    const uid = memberUid(member);
    // Without a real id the service could not be told whom to demote, so the tap does nothing.
    if (uid < 1) return;
    const isSure = await showVemoConfirmDialog({
      title: '取消管理员',
      message: `确定取消「${memberName(member)}」的管理员身份？`,
      confirmLabel: '确定',
    });
    // Removing an admin means setting the role back to member; the person stays in the group.
    if (isSure) await open.change(() => imApi.setGroupMemberRole(groupId, uid, 'member'));
  };

  return (
    <Page background="var(--vemo-cell-bg)">
      <h2 className={css.title}>群管理员</h2>
      <ul className={css.rules}>
        {rules.map((rule) => (
          <li key={rule}>{rule}</li>
        ))}
      </ul>
      {!group && isLoading ? (
        <LoadState />
      ) : (
        <div>
          {admins.map((member) => (
            <button
              key={memberUid(member)}
              type="button"
              className={css.row}
              onClick={() => void remove(member)}
            >
              <VemoAvatar name={memberName(member)} avatar={memberAvatar(member)} size={40} />
              <span>{memberName(member)}</span>
              <small>取消</small>
            </button>
          ))}
          {admins.length < mostAdmins && (
            <button type="button" className={css.row} onClick={() => void add()}>
              <i className={css.plus}>
                <PlusIcon size={20} />
              </i>
              <span>添加成员</span>
            </button>
          )}
        </div>
      )}
    </Page>
  );
}
