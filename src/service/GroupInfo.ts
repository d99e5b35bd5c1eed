/*
 * Turns the service's loosely typed description of a group into a read-only object with a default
 * for each field, and back into a map. `fromJson` reads each value, puts the members in order and
 * hands all of it to the constructor, which lays the given fields over the defaults; the copying
 * methods go through the same constructor. `toJson` writes the keys that `fromJson` reads, so a
 * group can be stored and read again. Management settings stay raw in `manage` and get their type
 * only when somebody asks for one.
 */
import {
  cutText,
  firstOf,
  intOf,
  isMap,
  type JsonMap,
  type JsonValue,
  lineOf,
  listOf,
  parseTime,
  textOf,
  truncatedIntOrNone,
} from '@/base';
import { assignGiven } from './assignGiven';
import { type Face, facesFromGroupMembers, facesFromMaps } from './faces';

/**
 * What the constructor takes: data only. A method or getter added to the class belongs in this
 * list too, or it would pass as a field.
 */
type GroupInfoFields = Omit<
  GroupInfo,
  | 'toJson'
  | 'copyWith'
  | 'copyWithManage'
  | 'manageBool'
  | 'manageInt'
  | 'manageStr'
  | 'allowQrJoin'
  | 'isLocked'
  | 'collageFaces'
>;

/** In the groups' own rules. */
export const longestNotice = 2000;

/**
 * The settings that the single lock "checkin" covers as a whole; see `isLocked`.
 */
const checkinSettings = [
  'checkin_enabled',
  'checkin_prompt_enabled',
  'checkin_success_prompt',
  'checkin_session_id',
];

/** One group chat as the service describes it to a member. */
export class GroupInfo {
  readonly groupId: string = '';
  readonly name: string = '群聊';
  readonly avatar: string = '';
  readonly notice: string = '';
  readonly noticeUpdatedAt: string = '';
  readonly ownerId: number = 0;
  /**
   * Can differ from `members.length`: the service's own count wins, and the length stands in only
   * when there is none.
   */
  readonly memberCount: number = 0;
  /** The viewer's role: "owner", "admin" or "member". */
  readonly role: string = 'member';
  readonly myNickname: string = '';
  readonly conversationId: string = '';
  /** The management settings; read them through `manageBool`, `manageInt` and `manageStr`. */
  readonly manage: JsonMap = {};
  /** The settings that the platform keeps from everybody in the group; read them through `isLocked`. */
  readonly adminLocks: Readonly<Record<string, true>> = {};
  /**
   * Raw maps as the service sent them; `fromJson` sorts them, `copyWith` doesn't.
   */
  readonly members: readonly JsonMap[] = [];
  readonly memberAvatars: readonly Face[] = [];
  readonly checkinEnabled: boolean = false;
  readonly checkinSessionId: string = '';
  readonly checkinStartedAt: string = '';
  readonly checkinPromptEnabled: boolean = false;
  readonly checkinSuccessPrompt: string = '我来签到听课了！';
  readonly checkinChecked: boolean = false;
  readonly checkinCount: number = 0;

  /** Later fields win over earlier ones, so a changed copy is `new GroupInfo(group, { notice })`. */
  constructor(...fields: Partial<GroupInfoFields>[]) {
    // The defaults of the fields are already in place here, so a field that no argument names
    // keeps its default.
    assignGiven<GroupInfoFields>(this, ...fields);
  }

  static fromJson(map: JsonMap): GroupInfo {
    // Entries that aren't maps are dropped, and without a list there are no members, so neither
    // makes the reading fail.
    const members = Array.isArray(map.members) ? map.members.filter(isMap) : [];
    // 0 means that no owner is known; `sortMembers` then compares no IDs.
    const ownerId = truncatedIntOrNone(map.owner_id) ?? 0;
    return new GroupInfo({
      groupId: textOf(map.group_id),
      name: lineOf(map.name, '群聊'),
      avatar: textOf(map.avatar),
      notice: cutText(textOf(map.notice), longestNotice),
      noticeUpdatedAt: textOf(map.notice_updated_at),
      ownerId,
      memberCount: truncatedIntOrNone(map.member_count) ?? members.length,
      role: textOf(firstOf(map, 'role', 'my_role'), 'member'),
      myNickname: lineOf(map.my_nickname),
      conversationId: textOf(map.conversation_id),
      manage: readManage(map),
      adminLocks: readLocks(map.admin_locks),
      members: GroupInfo.sortMembers(members, ownerId),
      memberAvatars: facesFromMaps(listOf(map.member_avatars, 'member_avatars')),
      checkinEnabled: map.checkin_enabled === true,
      checkinSessionId: textOf(map.checkin_session_id),
      checkinStartedAt: textOf(map.checkin_started_at),
      checkinPromptEnabled: map.checkin_prompt_enabled === true,
      checkinSuccessPrompt: textOf(map.checkin_success_prompt, '我来签到听课了！'),
      checkinChecked: map.checkin_checked === true,
      checkinCount: truncatedIntOrNone(map.checkin_count) ?? 0,
    });
  }

  /** Owner first, then admins, then by time of joining; copies, in a new list. */
  static sortMembers(members: readonly JsonMap[], ownerId: number): JsonMap[] {
    // Rank and time are worked out once per member, then compared, then thrown away. Two admins
    // who joined at the same moment are ordered by user ID, 3 before 5, so the order doesn't
    // depend on the reply.
    return members
      .map((member) => {
        const userId = intOf(member.user_id);
        // A member without a readable time goes last within the same rank.
        const joinedAt = parseTime(textOf(firstOf(member, 'joined_at', 'created_at')));
        return {
          member: { ...member },
          rank: rankOf(textOf(member.role, 'member'), ownerId > 0 && userId === ownerId),
          joinedAt: joinedAt ?? Number.MAX_SAFE_INTEGER,
          userId,
        };
      })
      .sort((a, b) => a.rank - b.rank || a.joinedAt - b.joinedAt || a.userId - b.userId)
      .map(({ member }) => member);
  }

  /**
   * The list of members is new, but the maps in it and `manage` are the group's own objects: a
   * change to them would show in this group.
   */
  toJson(): JsonMap {
    return {
      group_id: this.groupId,
      name: this.name,
      avatar: this.avatar,
      notice: this.notice,
      notice_updated_at: this.noticeUpdatedAt,
      owner_id: this.ownerId,
      member_count: this.memberCount,
      role: this.role,
      my_nickname: this.myNickname,
      conversation_id: this.conversationId,
      manage: this.manage,
      admin_locks: this.adminLocks,
      members: [...this.members],
      member_avatars: this.memberAvatars.map(({ name, avatar }) => ({ name, avatar })),
      checkin_enabled: this.checkinEnabled,
      checkin_session_id: this.checkinSessionId,
      checkin_started_at: this.checkinStartedAt,
      checkin_prompt_enabled: this.checkinPromptEnabled,
      checkin_success_prompt: this.checkinSuccessPrompt,
      checkin_checked: this.checkinChecked,
      checkin_count: this.checkinCount,
    };
  }

  /** The members are taken in the order given. */
  copyWith(changes: { members?: readonly JsonMap[] }): GroupInfo {
    return new GroupInfo(this, changes);
  }

  /**
   * Merges one level deep: `{ a: 1, b: 2 }` changed by `{ b: 3 }` gives `{ a: 1, b: 3 }`. This
   * group keeps its own map.
   */
  copyWithManage(changes: JsonMap): GroupInfo {
    return new GroupInfo(this, { manage: { ...this.manage, ...changes } });
  }

  /**
   * `otherwise` counts only for a missing or null setting. Any other value must be exactly true,
   * so 1 or "true" gives false even when `otherwise` is true.
   */
  manageBool(key: string, otherwise = false): boolean {
    const value = this.manage[key];
    return value === null || value === undefined ? otherwise : value === true;
  }

  /**
   * A stored 0 is kept; only a value that gives no integer falls back.
   */
  manageInt(key: string, otherwise = 0): number {
    return truncatedIntOrNone(this.manage[key]) ?? otherwise;
  }

  /**
   * Unlike in `manageInt`, an empty value falls back too.
   */
  manageStr(key: string, otherwise: string): string {
    return textOf(this.manage[key]) || otherwise;
  }

  get allowQrJoin(): boolean {
    return this.manageBool('allow_qr_join', true);
  }

  /** Whether nobody in the group may change this setting. */
  isLocked(setting: string): boolean {
    // With the lock "checkin" set, "checkin_enabled" is locked although it has no lock of its own.
    const key = setting.trim();
    return (
      this.adminLocks[key] === true || (checkinSettings.includes(key) && this.adminLocks.checkin === true)
    );
  }

  get collageFaces(): readonly Face[] {
    return this.memberAvatars.length > 0 ? this.memberAvatars : facesFromGroupMembers(this.members);
  }
}

/**
 * Lower ranks come first. The owner's ID matters only when the role is neither "owner" nor
 * "admin", for example when the reply left the role out.
 */
function rankOf(role: string, isOwner: boolean): number {
  if (role === 'owner') return 0;
  if (role === 'admin') return 1;
  return isOwner ? 0 : 2;
}

/** Some replies carry three of the settings beside "manage" only. */
function readManage(map: JsonMap): JsonMap {
  // A copy, because `mirror` writes into it and the reply must stay as it came.
  const manage: JsonMap = isMap(map.manage) ? { ...map.manage } : {};
  // A key inside "manage" wins, even when its value there is null.
  const mirror = (key: string, read: (value: JsonValue | undefined) => boolean) => {
    if (!(key in manage) && key in map) manage[key] = read(map[key]);
  };
  // Joining by QR code is on unless refused, as in `allowQrJoin`; the other two are off unless
  // set.
  mirror('allow_qr_join', (value) => value !== false);
  mirror('join_confirm', (value) => value === true);
  mirror('only_admin_rename', (value) => value === true);
  return manage;
}

/**
 * Keeps exact true only: `{ a: true, b: 1 }` gives `{ a: true }`.
 */
function readLocks(locks: JsonValue | undefined): Record<string, true> {
  if (!isMap(locks)) return {};
  return Object.fromEntries(Object.keys(locks).flatMap((key) => (locks[key] === true ? [[key, true]] : [])));
}
