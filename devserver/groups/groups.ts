/*
 * Answers the requests that list, read, make and change groups. A change of profile or settings
 * finds the group and the caller's role through `groupIn`, checks locks, rights and values,
 * writes, and then lets `announce` tell the members; the answer is the group as `groupJson` shows
 * it to the caller. Messages for the chat are stored as tips first and handed to `announce`
 * afterwards. `changeManage` checks nothing itself, so whoever calls it must have been through
 * `checkLocks` and `checkMembership`.
 */
import { checkPictureAddress } from '../accounts/accounts';
import type { Message } from '../chats/messages';
import { nameOf } from '../friends/people';
import { mapIn, textIn, uidsIn } from '../input';
import { isVip } from '../membership/vip';
import { rows } from '../query';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';
import { sampleGroups } from '../samples/sampleGroups';
import {
  announce,
  type Group,
  groupIn,
  groupJson,
  groupSchema,
  manageDefaults,
  managers,
  newId,
  storeTip,
} from './group';
import { inviteMembers, tellInvites } from './groupJoining';
import { addGroup } from './takingIn';

/**
 * Holds for group names and nicknames alike, and a name built from the members is cut to it.
 */
const longestName = 30;
/**
 * For this long, in milliseconds, asking again for the same group gives the one already made.
 */
const repeatMs = 60_000;

export const groups: Family = {
  schema: groupSchema,
  seed: sampleGroups,
  operations: {
    'GET /api/im/group/list': ({ service, uid }) =>
      rows<{ group_id: string }>(
        service.db,
        'SELECT group_id FROM group_members WHERE uid = ? ORDER BY joined_at',
        [uid],
      ).map(({ group_id }) => groupJson(service, uid, group_id)),
    'GET /api/im/group/info': ({ service, uid, input }) =>
      groupJson(service, uid, groupIn(service, uid, input).group.id),
    'POST /api/im/group/create': create,
    'POST /api/im/group/profile': changeProfile,
    'POST /api/im/group/settings': changeSettings,
    'POST /api/im/group/nickname': ({ service, uid, input }) => {
      // Any member may do this, and the update touches just the caller's own row in this one
      // group.
      const { group } = groupIn(service, uid, input);
      service.db.run('UPDATE group_members SET nickname = ? WHERE group_id = ? AND uid = ?', [
        textIn(input, 'nickname', longestName).trim(),
        group.id,
        uid,
      ]);
      return groupJson(service, uid, group.id);
    },
  },
};

function create({ service, uid, input }: Call): JsonMap {
  // The creator becomes the owner anyway, so an own id in the list must not count as somebody to
  // invite.
  const others = uidsIn(input, 'member_ids').filter((id) => id !== uid);
  const names = [uid, ...others].map((id) => nameOf(service, id)).join('、');
  // A blank name is replaced by the members' names, cut to 30. Spreading the string cuts by code
  // points, so a character made of two units isn't split. The names follow the order of
  // `member_ids`.
  const name = textIn(input, 'name', longestName).trim() || [...names].slice(0, longestName).join('');
  const made = justMade(service, uid, name, others);
  if (made) return groupJson(service, uid, made);
  // Group, tips and invitations are written together, and telling people waits until after that,
  // so nobody hears of a group that isn't stored yet.
  const { id, tips, pending } = service.transaction(() => {
    const group = addGroup(service, uid, name);
    const { id } = group;
    const created = [
      storeTip(service, id, uid, {
        event: 'group_created_notice',
        style: 'card',
        text: '群聊已创建，快来打个招呼吧',
      }),
      storeTip(service, id, uid, { event: 'group_created_tutorial', text: '查看群管理教程', group_id: id }, [
        uid,
      ]),
    ];
    const invited = inviteMembers(service, group, uid, others);
    return { id, tips: [...created, ...invited.tips], pending: invited.pending };
  });
  announce(service, id, 'member_add', { tips, fromUid: uid });
  // Those who must agree first aren't members yet, so they are told of their invitation
  // separately.
  for (const invitee of pending) tellInvites(service, invitee);
  return groupJson(service, uid, id);
}

/** The same group with the same people: whoever asks for it again at once has not heard the first answer. */
function justMade(service: Service, owner: number, name: string, others: number[]): string | undefined {
  // Sorted by number to match `ORDER BY uid` below: owner 1 with 3 and 2 gives `1,2,3`, whatever
  // order was asked for.
  const people = [owner, ...others].sort((a, b) => a - b).join();
  // The owner joins when the group is made, so `joined_at` serves as its age. It is compared as
  // text, which works because ISO times sort in the order of time.
  return rows<{ id: string }>(
    service.db,
    `SELECT g.id FROM groups g JOIN group_members m ON m.group_id = g.id
     WHERE m.uid = ? AND m.role = 'owner' AND m.joined_at > ? AND g.name = ?`,
    [owner, new Date(service.now() - repeatMs).toISOString(), name],
  ).find(({ id }) => {
    // Invited people count along with members. Otherwise a group where somebody still has to agree
    // would not be recognised and would be made twice.
    const uids = rows<{ uid: number }>(
      service.db,
      `SELECT uid FROM group_members WHERE group_id = ?1
       UNION SELECT uid FROM group_invites WHERE group_id = ?1 ORDER BY uid`,
      [id],
    );
    return uids.map(({ uid }) => uid).join() === people;
  })?.id;
}

/**
 * The single lock `checkin` covers these three, and in `changeProfile` they are for owner and
 * admins.
 */
const checkinKeys = ['checkin_enabled', 'checkin_prompt_enabled', 'checkin_success_prompt'];

/** What the platform has locked, nobody in the group changes, by whatever way. */
export function checkLocks(group: Group, keys: string[]): void {
  // Only `true` locks; a key that is missing leaves the setting open.
  const isLocked = (key: string) => group.admin_locks[key] === true;
  if (keys.some((key) => isLocked(key) || (checkinKeys.includes(key) && isLocked('checkin')))) {
    throw new Refusal('该项已被平台锁定，无法修改', 403);
  }
}

/** Null means "unchanged". A check-in begins anew whenever it is switched on or a notice comes out while it is. */
function changeProfile({ service, uid, input }: Call): JsonMap {
  const { group, me } = groupIn(service, uid, input);
  // The loose comparison drops undefined along with null. Unknown keys stay in the list, but no
  // branch below takes them.
  const given = Object.keys(input).filter((key) => key !== 'group_id' && input[key] != null);
  // Comes before the questions of role, as a lock binds the owner too.
  checkLocks(group, given);
  const changes: Record<string, string | number> = {};
  // Kept as functions, so that nothing is stored until the whole request has passed its checks.
  const tips: ((who: string) => JsonMap)[] = [];

  if (given.includes('name')) {
    // An admin needs the group's `only_admin_rename` for this, while the owner doesn't.
    const mayRename = me.role === 'owner' || (me.role === 'admin' && group.manage.only_admin_rename === true);
    if (!mayRename) throw new Refusal('仅群主可修改群聊名称', 403);
    const name = textIn(input, 'name', longestName).trim();
    if (!name) throw new Refusal('群聊名称不能为空');
    changes.name = name;
    tips.push((who) => ({ event: 'group_rename', text: `${who}修改群名为“${name}”` }));
  }
  if (given.includes('avatar')) {
    if (me.role !== 'owner') throw new Refusal('仅群主可修改群聊头像', 403);
    changes.avatar = checkPictureAddress(textIn(input, 'avatar'));
  }
  const isForManagers = given.some((key) => key === 'notice' || checkinKeys.includes(key));
  if (isForManagers && me.role === 'member') throw new Refusal('仅群主或管理员可操作', 403);
  if (given.includes('notice')) {
    const notice = textIn(input, 'notice', 2000).trim();
    changes.notice = notice;
    // An empty notice takes the old one down: its time is cleared, no tip is posted and no new
    // check-in begins.
    changes.notice_updated_at = notice ? service.timestamp() : '';
    const isLong = notice.length > 35;
    // Of a notice with 40 characters the tip shows the first 36 and an ellipsis; the full text is
    // kept in the group.
    const text = `[群公告]${isLong ? `${[...notice].slice(0, 36).join('')}…` : notice}`;
    if (notice) tips.push(() => ({ event: 'group_notice', text }));
  }
  if (typeof input.checkin_enabled === 'boolean') changes.checkin_enabled = Number(input.checkin_enabled);
  if (typeof input.checkin_prompt_enabled === 'boolean') {
    changes.checkin_prompt_enabled = Number(input.checkin_prompt_enabled);
  }
  if (given.includes('checkin_success_prompt')) {
    changes.checkin_success_prompt = textIn(input, 'checkin_success_prompt', 80).trim() || '我来签到听课了！';
  }
  // The new value if one is given, else the stored one. It takes `??` because 0 is a real new
  // value: switching off must not fall back to the stored 1.
  const isOn = (changes.checkin_enabled ?? group.checkin_enabled) === 1;
  if (isOn && (group.checkin_enabled !== 1 || changes.notice)) {
    changes.checkin_session_id = newId();
    changes.checkin_started_at = service.timestamp();
  }

  // Goes before the tips, because it refuses a request that changes nothing, and no message may be
  // left behind by that.
  saveGroup(service, group.id, changes);
  announce(service, group.id, 'profile', {
    tips: tips.map((tip) => storeTip(service, group.id, uid, tip(nameOf(service, uid)))),
    fromUid: uid,
    hasNewNotice: Boolean(changes.notice),
  });
  return groupJson(service, uid, group.id);
}

function saveGroup(service: Service, groupId: string, changes: Record<string, string | number>): void {
  const keys = Object.keys(changes);
  if (keys.length === 0) throw new Refusal('参数错误');
  // The keys become column names in the statement, so they must be names written in code and not
  // taken from input. Keys and values of one object come in the same order, and the id fills the
  // last placeholder.
  service.db.run(`UPDATE groups SET ${keys.map((key) => `${key} = ?`).join(', ')} WHERE id = ?`, [
    ...Object.values(changes),
    groupId,
  ]);
}

/**
 * Settings that aren't listed here change without a message in the chat.
 */
const settingTips: Record<string, string> = {
  mute_all: 'manage_mute_all',
  forbid_add_friend: 'manage_forbid_add',
  owner_except_add: 'manage_owner_except',
  admin_except_add: 'manage_admin_except',
  screenshot_tip: 'manage_screenshot_tip',
};

function changeSettings({ service, uid, input }: Call): JsonMap {
  const { group } = groupIn(service, uid, input, managers);
  const settings = mapIn(input, 'settings');
  // All entries are checked before anything is stored, so one bad value refuses the whole request.
  for (const [key, value] of Object.entries(settings)) {
    // The defaults tell which settings exist and of what type. `mute_all: 'true'` is refused,
    // being a string where the default is a boolean, and `hasOwn` keeps out inherited names such
    // as `toString`.
    if (!Object.hasOwn(manageDefaults, key) || typeof value !== typeof manageDefaults[key]) {
      throw new Refusal('参数错误');
    }
    if (typeof value === 'number' && (!Number.isInteger(value) || value < 0)) throw new Refusal('参数错误');
    if (key === 'history_perm' && value !== 'allow' && value !== 'deny') throw new Refusal('参数错误');
  }
  checkLocks(group, Object.keys(settings));
  checkMembership(service, uid, settings);
  changeManage(service, group, uid, settings);
  return groupJson(service, uid, group.id);
}

/** Some settings take a membership of whoever switches them on. Off is free. */
export function checkMembership(service: Service, uid: number, settings: JsonMap): void {
  const { mute_all, forbid_add_friend, auto_new_group, anti_flood_sec } = settings;
  // A missing `anti_flood_sec` becomes NaN, which is not above 0, so leaving it out costs nothing.
  const isPaid = mute_all || forbid_add_friend || auto_new_group || Number(anti_flood_sec) > 0;
  if (isPaid && !isVip(service, uid)) throw new Refusal('该功能为 VIP 专属功能，需开通 VIP', 403);
}

/** Stores settings and says in the chat what members will notice. */
export function changeManage(service: Service, group: Group, uid: number, settings: JsonMap): void {
  const tips = service.transaction((): Message[] => {
    // Spreading the given settings last lets them win, and those not given keep their value.
    service.db.run('UPDATE groups SET manage = ? WHERE id = ?', [
      JSON.stringify({ ...group.manage, ...settings }),
      group.id,
    ]);
    // `group` still holds the values from before the update. Switching on what is on already
    // therefore posts nothing.
    return Object.entries(settings)
      .filter(([key, value]) => settingTips[key] && value !== group.manage[key])
      .map(([key, enabled]) =>
        storeTip(service, group.id, uid, {
          event: settingTips[key],
          enabled,
          operator_uid: uid,
          operator_name: nameOf(service, uid),
        }),
      );
  });
  // Sent even without tips, so that members also learn of settings that change silently in the
  // chat.
  announce(service, group.id, 'settings', { tips, fromUid: uid });
}
