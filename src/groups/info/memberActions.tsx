/*
 * Handles what a user can do with the members of a group: look at one, act on one, or bring in
 * friends. For an action, actionsOn builds the permitted choices, a sheet returns the chosen one,
 * and settings.change runs it. Inviting talks to the service directly and reloads afterwards. Its
 * picks are kept in settings.unaddedIds when something fails, so the next picker opens with them
 * already chosen.
 */
import { errorText, isMap, type JsonMap, lineOf, longToastMs, textOf } from '@/base';
import { nav } from '@/nav';
import { FriendUser, imApi } from '@/service';
import { friendList, sessionController } from '@/session';
import { askYesOrNo, Sheet, SheetChoice, VemoSnack, VemoToast } from '@/ui';
import { memberAvatar, memberUid } from '../members';
import { type GroupSettings, refreshGroups } from './GroupSettings';

const mostReasons = 8;

/** Shows who a member is. */
export async function openMember(settings: GroupSettings, member: JsonMap, name: string): Promise<void> {
  const id = memberUid(member);
  // Ids below 1 belong to nobody. The collage faces from knownGroup, for example, carry -1, -2 and
  // so on.
  if (id < 1) return VemoToast.show('无法打开该成员资料', longToastMs);
  if (id === sessionController.myUid) return void (await nav.open('own-profile'));
  const user = isMap(member.user) ? member.user : {};
  // A fallback made from the member entry, used when the friend list below has nobody with this
  // id. The name already on display wins over the nickname in the entry.
  const stranger = new FriendUser({
    id,
    nickname: name || lineOf(user.nickname, '用户'),
    username: lineOf(user.username),
    avatar: memberAvatar(member),
    relation: 'stranger',
  });
  await nav.open('friend-profile', {
    user: friendList.state.friends.find((friend) => friend.id === id) ?? stranger,
    groupId: settings.groupId,
  });
}

/**
 * One line of the sheet. Building it sends nothing; the request starts when run is called.
 */
interface MemberAction {
  label: string;
  run: () => Promise<unknown>;
}

/** What the user may do to a member; nothing to themselves, and to the owner nothing either. */
function actionsOn({ groupId, isOwner, isManager }: GroupSettings, member: JsonMap): MemberAction[] {
  const uid = memberUid(member);
  const role = textOf(member.role, 'member');
  // An empty list also keeps showMemberActions from opening a sheet with no choices.
  if (uid < 1 || uid === sessionController.myUid || role === 'owner' || !isManager) return [];
  const isMuted = member.mute === true;
  // The owner has been ruled out above, so this swaps between two roles: an admin becomes a
  // member, and everyone else becomes an admin.
  const nextRole = role === 'admin' ? 'member' : 'admin';
  return [
    { label: '移除', run: () => imApi.removeGroupMember(groupId, uid) },
    { label: isMuted ? '取消禁言' : '禁言', run: () => imApi.muteGroupMember(groupId, uid, !isMuted) },
    ...(isOwner
      ? [
          {
            label: nextRole === 'admin' ? '设为管理员' : '取消管理员',
            run: () => imApi.setGroupMemberRole(groupId, uid, nextRole),
          },
        ]
      : []),
  ];
}

export async function showMemberActions(
  settings: GroupSettings,
  member: JsonMap,
  title: string,
): Promise<void> {
  const actions = actionsOn(settings, member);
  if (actions.length === 0) return;
  const chosen = await nav.show<MemberAction>(
    'sheet',
    (close) => (
      <Sheet title={title}>
        {actions.map((action) => (
          <SheetChoice key={action.label} onClick={() => close(action)}>
            {action.label}
          </SheetChoice>
        ))}
      </Sheet>
    ),
    { label: title },
  );
  // Closing the sheet without a choice leaves chosen unset, and nothing is sent.
  if (chosen) await settings.change(chosen.run);
}

/** Lets the user choose friends to bring into the group. */
export async function addMembers(settings: GroupSettings): Promise<void> {
  const { groupId } = settings;
  // Entries without a real id are dropped, so they cannot mark a friend as joined.
  const joinedIds = new Set(settings.group.members.map(memberUid).filter((uid) => uid > 0));
  const friends = friendList.state.friends.filter(({ status }) => status !== 'black');
  if (friends.length === 0) return VemoToast.show('没有可邀请的好友', longToastMs);
  // This does not return: the picker still opens, with the friends marked as joined. The check for
  // no friends has to come first, since every is true for an empty list.
  if (friends.every(({ id }) => joinedIds.has(id))) VemoToast.show('好友均已在群中', longToastMs);
  const chosen = await nav.open('contact-picker', {
    title: '选择联系人',
    friends,
    joinedIds,
    joinedLabel: '已加入',
    maxSelect: 500,
    chosenIds: settings.unaddedIds.filter((id) => !joinedIds.has(id)),
  });
  // Closing the picker counts as choosing nobody. Joined ids are filtered out again here, so the
  // request holds new people only.
  const added = (chosen ?? []).filter((id) => !joinedIds.has(id));
  if (added.length === 0) return;
  // Cleared before the request and filled again in the catch, so picks that went through do not
  // come back in the next picker.
  settings.unaddedIds = [];
  try {
    const reply = await imApi.addGroupMembers(groupId, added);
    await Promise.all([settings.load(), refreshGroups()]);
    // One reply can hold both waiting invitations and refusals, so the two are checked
    // independently.
    const { invite_pending: pending, invite_pending_tip: tip, invite_refusals: refusals } = reply;
    if (Array.isArray(pending) && pending.length > 0)
      VemoToast.show(textOf(tip).trim() || '已向对方发送进群邀请：需对方同意后，再由群主确认', longToastMs);
    if (Array.isArray(refusals) && refusals.length > 0)
      await tellRefusals(refusals.map((one) => textOf(one)));
  } catch (error) {
    settings.unaddedIds = added;
    VemoSnack.show(errorText(error));
  }
}

async function tellRefusals(reasons: readonly string[]): Promise<void> {
  // With 11 reasons, more is 3: eight are listed and a last line says 另有3人. With eight or fewer,
  // more is not positive and that line is left out.
  const more = reasons.length - mostReasons;
  await askYesOrNo({
    title: `${reasons.length}位好友未能邀请`,
    message: [...reasons.slice(0, mostReasons), ...(more > 0 ? [`另有${more}人`] : [])].join('\n'),
    confirmLabel: '知道了',
    cancelLabel: '',
  });
}
