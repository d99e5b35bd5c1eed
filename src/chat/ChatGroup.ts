import { isMap, type JsonMap, type JsonValue, lineOf, textOf, truncatedIntOrNone } from '@/base';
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
  const records = new Map(info?.members.map((record) => [truncatedIntOrNone(record.user_id), record]));
  const members = new Map(
    [...faces].map(([uid, face]): [number, ChatMember] => {
      const record = records.get(uid);
      if (!record && records.size > 0) return [uid, asLeaver(face)];
      const mentionNames = named([face.name, ...(record ? namesIn(record) : [])]);
      return [uid, { ...face, role: '', mentionNames }];
    }),
  );
  return {
    ...noGroup,
    members,
    memberCount: info?.memberCount || info?.members.length || namedCount(members),
    readReceipt: info?.manageBool('read_receipt'),
    showsRecalls: info?.manageBool('show_recall', true) ?? true,
  };
}

function asLeaver(face: Face): ChatMember {
  return { ...face, role: '', mentionNames: [], hasLeft: true };
}

/** Adds whoever is no member among those who are known. */
export function withLeavers(group: ChatGroup, faces: Iterable<readonly [number, Face]>): ChatGroup {
  const leavers = [...faces].filter(([uid]) => !group.members.has(uid));
  if (leavers.length === 0) return group;
  const added = leavers.map(([uid, face]) => [uid, asLeaver(face)] as const);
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
  const names = namesIn(record);
  const [memberNick, nickname, username] = names;
  return {
    name: (showsMemberNick && memberNick) || nickname || username,
    avatar: isMap(record.user) ? textOf(record.user.avatar) : '',
    role: isOwner ? 'owner' : textOf(record.role).trim(),
    mentionNames: named(names),
  };
}

/** The member's own name in the group, their nickname and their user name; any may be empty. */
function namesIn({ nickname, user }: JsonMap): [string, string, string] {
  const person = isMap(user) ? user : {};
  const read = (name: JsonValue | undefined) => lineOf(name).trim();
  return [read(nickname), read(person.nickname), read(person.username)];
}

const named = (names: readonly string[]) => [...new Set(names.filter(Boolean))];

function namedCount(members: ReadonlyMap<number, ChatMember>): number {
  return [...members.values()].filter(({ name, hasLeft }) => name && !hasLeft).length;
}
