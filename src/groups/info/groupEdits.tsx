/*
 * Runs the edits a user can start from a group's settings: its name, avatar and notice, and the
 * user's own remark and nickname. Role and lock checks come before any page or picker opens, so
 * nobody fills in something that would be turned down here. After a change to the group itself,
 * the settings and the group list are loaded again together. The remark goes through the
 * conversation's prefs instead, and the nickname's reply is adopted without a reload.
 */
import { errorText, longToastMs } from '@/base';
import { nav } from '@/nav';
import { filePicker } from '@/platform';
import { imApi } from '@/service';
import { sessionController } from '@/session';
import { VemoSnack, VemoToast } from '@/ui';
import type { ConversationPrefs } from '../ConversationPrefs';
import { GroupNoticeEditPage } from '../notice/GroupNoticeEditPage';
import { showVemoGroupNoticeDialog } from '../notice/showVemoGroupNoticeDialog';
import { type GroupSettings, refreshGroups } from './GroupSettings';
import { GroupTextEditPage } from './GroupTextEditPage';

const tell = (message: string) => VemoToast.show(message, longToastMs);

export async function editName(settings: GroupSettings): Promise<void> {
  const { group, groupId, name, isOwner, isManager } = settings;
  if (group.isLocked('name')) return tell('群名称已被平台锁定，无法修改');
  // With the switch on, isManager decides; with it off, isOwner does.
  const mayRename = group.manageBool('only_admin_rename') ? isManager : isOwner;
  if (!mayRename) return tell('仅群主可修改群聊名称');
  // Nothing is caught here: a refused update rejects to whoever called save, and the reloads are
  // not reached.
  const save = async (text: string) => {
    await imApi.updateGroupProfile(groupId, { name: text });
    await Promise.all([settings.load(), refreshGroups()]);
  };
  await nav.show('page', () => (
    <GroupTextEditPage kind="groupName" text={name} name={name} avatar={group.avatar} max={30} save={save} />
  ));
}

export async function changeAvatar(settings: GroupSettings): Promise<void> {
  const { group, groupId, isOwner } = settings;
  if (group.isLocked('avatar')) return tell('群头像已被平台锁定，无法修改');
  if (!isOwner) return tell('仅群主可修改群聊头像');
  // An empty answer from the picker leaves picture undefined, which ends the edit without a
  // message.
  const [picture] = await filePicker.pickFiles({ accept: 'image/*' });
  if (!picture) return;
  try {
    // The inner await uploads first, because the profile update needs what the upload returns. If
    // either fails, the catch shows the reason and the success toast is skipped.
    await imApi.updateGroupProfile(groupId, { avatar: await imApi.uploadAvatar(picture) });
    await Promise.all([settings.load(), refreshGroups()]);
    tell('群头像已更新');
  } catch (error) {
    VemoSnack.show(errorText(error));
  }
}

/** Managers edit the notice, the others read it. */
export async function openNotice(settings: GroupSettings): Promise<void> {
  const { group, groupId, name, isManager } = settings;
  const { notice, noticeUpdatedAt } = group;
  if (!isManager) {
    if (!notice.trim()) return tell('暂无群公告');
    return showVemoGroupNoticeDialog(name, notice, noticeUpdatedAt);
  }
  // Both locks are needed to refuse: while either the notice or the check-in is still free, the
  // page has something to edit.
  if (group.isLocked('notice') && group.isLocked('checkin'))
    return tell('群公告与签到已被平台锁定，无法修改');
  const isSaved = await nav.show<boolean>('page', () => (
    <GroupNoticeEditPage groupId={groupId} groupName={name} group={group} />
  ));
  // Leaving the page without a true result costs no reload.
  if (isSaved) await Promise.all([settings.load(), refreshGroups()]);
}

export async function editRemark(settings: GroupSettings, prefs: ConversationPrefs): Promise<void> {
  const { group, name } = settings;
  const { groupRemark } = prefs.state.row;
  await nav.show('page', () => (
    <GroupTextEditPage
      kind="remark"
      text={groupRemark}
      name={name}
      groupName={name}
      avatar={group.avatar}
      max={30}
      save={(text) => prefs.setRemark(text)}
    />
  ));
}

/** The name of the user outside the group. */
export function ownName(): string {
  // The || also passes over an empty nickname, which ?? would keep. Without a session the result
  // is an empty string.
  const { session } = sessionController.state;
  return session?.nickname || session?.username || '';
}

export async function editMyNickname(settings: GroupSettings): Promise<void> {
  const { group, groupId } = settings;
  // The field starts with the nickname used in this group, or with the user's own name when there
  // is none yet.
  await nav.show('page', () => (
    <GroupTextEditPage
      kind="myNickname"
      text={group.myNickname || ownName()}
      name={ownName()}
      avatar={sessionController.state.session?.avatar ?? ''}
      max={20}
      save={async (text) => settings.adopt(await imApi.setGroupNickname(groupId, text))}
    />
  ));
}
