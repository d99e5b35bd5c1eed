/*
 * Turns the service's loosely typed request maps into FriendApply objects with fixed fields, and
 * merges received and sent ones into one sorted list. The constructor settles direction, name and
 * greeting once. What depends on time is worked out on demand from the `nowMs` that the caller
 * passes.
 */
import { cutText, firstOf, intOf, isMap, type JsonMap, lineOf, textOf } from '@/base';
import { FriendUser } from '@/service';
import { applyTimeMs, isFresh } from '@/session';
import { sourceLabel } from './sourceLabel';

/** A request to become friends, received or sent. */
export class FriendApply {
  readonly id: string;
  readonly status: string;
  /** 0 when it isn't known. */
  readonly atMs: number;
  readonly isOutgoing: boolean;
  readonly peerUid: number;
  readonly name: string;
  readonly avatar: string;
  readonly message: string;
  readonly source: string;
  private readonly user: JsonMap;

  constructor(map: JsonMap, myUid: number) {
    this.id = textOf(map.apply_id);
    this.status = textOf(map.status);
    this.atMs = applyTimeMs(map);
    // One of three signs is enough. The last needs a known `myUid`, or 0 would match a request
    // whose sender ID reads as 0.
    this.isOutgoing =
      map.is_outgoing === true ||
      textOf(map.direction) === 'send' ||
      (myUid > 0 && intOf(map.from_uid) === myUid);
    const peer = this.isOutgoing ? map.to_uid : map.from_uid;
    this.peerUid = intOf(peer);
    this.user = isMap(map.user) ? map.user : {};
    // Falls back from the nickname to the account ID and then to the raw peer ID. `accountId`
    // reads `this.user`, so that must be set before this line.
    this.name = lineOf(this.user.nickname).trim() || this.accountId || textOf(peer);
    this.avatar = textOf(this.user.avatar);
    this.message = cutText(textOf(map.message).trim(), 500) || (this.isOutgoing ? '等待对方验证' : '');
    this.source = sourceLabel(map);
  }

  /** From the last three days. */
  isRecent(nowMs: number): boolean {
    return isFresh(this.atMs, nowMs);
  }

  isExpired(nowMs: number): boolean {
    return this.status === 'pending' && !this.isRecent(nowMs);
  }

  waitsForMe(nowMs: number): boolean {
    return !this.isOutgoing && this.status === 'pending' && this.isRecent(nowMs);
  }

  /** Whether the greeting begins as a single line. */
  get isLong(): boolean {
    // Either limit is enough. A source of 16 characters and a greeting of 20 make 37 with the
    // space, which is long although the greeting alone isn't.
    return this.message.length > 22 || `${this.source} ${this.message}`.trim().length > 36;
  }

  /** The other one, as their profile shows them. */
  toUser(relation = this.status === 'accepted' ? 'friend' : 'none'): FriendUser {
    const nickname = lineOf(this.user.nickname);
    return new FriendUser({
      id: this.peerUid,
      nickname,
      username: this.accountId,
      avatar: this.avatar,
      relation,
    });
  }

  private get accountId(): string {
    return lineOf(firstOf(this.user, 'vemo_id', 'username')).trim();
  }
}

/** Received and sent requests, each once, newest first. */
export function mergeApplies(
  received: readonly JsonMap[],
  sent: readonly JsonMap[],
  myUid: number,
): FriendApply[] {
  const applies = new Map<string, FriendApply>();
  for (const map of [...received, ...sent]) {
    const apply = new FriendApply(map, myUid);
    // Received maps come first, so their copy stays when both lists hold an ID. Requests without
    // an ID are dropped.
    if (apply.id && !applies.has(apply.id)) applies.set(apply.id, apply);
  }
  // An unknown time is 0 and sinks to the end.
  return [...applies.values()].sort((a, b) => b.atMs - a.atMs);
}
