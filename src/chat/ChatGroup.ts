import { isMap, type JsonMap, lineOf, textOf, truncatedIntOrNone } from '@/base';
import { type Face, type GroupInfo, usualRecallLimitSec } from '@/service';

interface ChatMember {
  /** The name to show; may be empty. */
  readonly name: string;
  readonly avatar: string;
  /** "owner", "admin", "member" or empty. */
  readonly role: string;
  /** The names by which the member can be mentioned. */
  readonly mentionNames: readonly string[];
  /** No member any more, but what they wrote is still here. */
  readonly hasLeft?: boolean;
}

/** What a chat needs to know about its group. */
export interface ChatGroup {
  /** Also those who have left, as far as they are known. */
  readonly members: ReadonlyMap<number, ChatMember>;
  /** 0 when unknown. */
  readonly memberCount: number;
  readonly muteAll: boolean;
  readonly meMuted: boolean;
  /** The user is the owner or an admin. */
  readonly isManager: boolean;
  readonly isOwner: boolean;
  readonly forbidExport: boolean;
  /** Undefined until a group record was read. */
  readonly readReceipt: boolean | undefined;
  readonly recallLimitSec: number;
  /** Whether messages that others have recalled leave a line. */
  readonly showsRecalls: boolean;
  /** Why the user is no longer in the group: it was dissolved, or they were removed. */
  readonly endedBecause?: string;
}

const yearSec = 365 * 24 * 3600;

export const noGroup: ChatGroup = {
  members: new Map(),
  memberCount: 0,
  muteAll: false,
  meMuted: false,
  isManager: false,
  isOwner: false,
  forbidExport: false,
  readReceipt: undefined,
  recallLimitSec: usualRecallLimitSec,
  showsRecalls: true,
};

/** What the device knows of a group before the service answers. */
export function groupFromCache(faces: ReadonlyMap<number, Face>, info: GroupInfo | undefined): ChatGroup {
  const present = new Set(info?.members.map((record) => truncatedIntOrNone(record.user_id)));
  const members = new Map(
    [...faces].map(([uid, face]) => [uid, withoutRole(face, present.size > 0 && !present.has(uid))]),
  );
  return {
    ...noGroup,
    members,
    memberCount: info?.memberCount || info?.members.length || namedCount(members),
    readReceipt: info?.manageBool('read_receipt'),
    showsRecalls: info?.manageBool('show_recall', true) ?? true,
  };
}

function withoutRole({ name, avatar }: Face, hasLeft: boolean): ChatMember {
  return { name, avatar, role: '', mentionNames: [], hasLeft };
}

/** Adds whoever is no member among those who are known. */
export function withLeavers(group: ChatGroup, faces: Iterable<readonly [number, Face]>): ChatGroup {
  const leavers = [...faces].filter(([uid]) => !group.members.has(uid));
  if (leavers.length === 0) return group;
  const added = leavers.map(([uid, face]) => [uid, withoutRole(face, true)] as const);
  return { ...group, members: new Map([...group.members, ...added]) };
}

export function groupFromInfo(info: GroupInfo, myUid: number, showsMemberNick: boolean): ChatGroup {
  const members = new Map<number, ChatMember>();
  let meMuted = false;
  for (const record of info.members) {
    const uid = truncatedIntOrNone(record.user_id) ?? 0;
    if (uid < 1) continue;
    members.set(uid, readMember(record, uid === info.ownerId, showsMemberNick));
    if (uid === myUid) meMuted = record.mute === true;
  }
  // The service tells the user's own role beside the members; an ordinary one may be out of date there.
  const isMine = info.ownerId > 0 && info.ownerId === myUid;
  const ownRole = info.role === 'owner' || info.role === 'admin' ? info.role : members.get(myUid)?.role;
  const role = isMine ? 'owner' : ownRole;
  const recallLimitSec = info.manageInt('recall_limit_sec', usualRecallLimitSec);
  return {
    members,
    memberCount: info.memberCount || namedCount(members),
    muteAll: info.manageBool('mute_all'),
    meMuted,
    isManager: role === 'owner' || role === 'admin',
    isOwner: role === 'owner',
    forbidExport: info.manageBool('forbid_export'),
    readReceipt: info.manageBool('read_receipt'),
    recallLimitSec: recallLimitSec > 0 ? recallLimitSec : yearSec,
    showsRecalls: info.manageBool('show_recall', true),
  };
}

function readMember(record: JsonMap, isOwner: boolean, showsMemberNick: boolean): ChatMember {
  const user = isMap(record.user) ? record.user : {};
  const [memberNick, nickname, username] = [record.nickname, user.nickname, user.username].map((name) =>
    lineOf(name).trim(),
  ) as [string, string, string];
  return {
    name: (showsMemberNick && memberNick) || nickname || username,
    avatar: textOf(user.avatar),
    role: isOwner ? 'owner' : textOf(record.role).trim(),
    mentionNames: [...new Set([memberNick, nickname, username].filter(Boolean))],
  };
}

function namedCount(members: ReadonlyMap<number, ChatMember>): number {
  return [...members.values()].filter(({ name, hasLeft }) => name && !hasLeft).length;
}
