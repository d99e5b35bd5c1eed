/*
 * Keeps the friends in one list that is replaced, not changed in place, by pushed packets, by
 * edits made here and by the service's answer in `load`. A packet changes the list at once and
 * then asks for a refresh. Since edits can land while a request is under way, `load` merges the
 * answer with the present state.
 */
import { intOf, isMap, type JsonMap, lineOf, textOf } from '@/base';
import { FriendUser } from '@/service';
import type { Packet } from '../link/ImClient';
import { sessionSlots } from '../sessionSlots';
import { friendAvatars } from './homeAvatars';
import { mergeAnswer, reuseKnown } from './mergeAnswer';
import { type ListParts, ServiceList } from './ServiceList';

interface FriendListState {
  friends: readonly FriendUser[];
  /** Until the friends have been loaded, nobody counts as a stranger. */
  isFriendListKnown: boolean;
}

const idOf = ({ id }: FriendUser) => id;

/** The signed-in user's friends. */
export class FriendList extends ServiceList<FriendListState> {
  constructor(parts: ListParts) {
    super('friendList', parts, { friends: [], isFriendListKnown: false });
  }

  findFriend(uid: number): FriendUser | undefined {
    return this.state.friends.find((friend) => friend.id === uid);
  }

  /**
   * A known friend is replaced where it stands and a new one goes to the front. Ids below 1 are
   * ignored.
   */
  upsertLocalFriend(user: FriendUser): void {
    if (user.id < 1) return;
    const { friends } = this.state;
    this.update({
      friends: this.findFriend(user.id)
        ? friends.map((friend) => (friend.id === user.id ? user : friend))
        : [user, ...friends],
    });
  }

  removeLocalFriend(uid: number): void {
    if (this.findFriend(uid))
      this.update({ friends: this.state.friends.filter((friend) => friend.id !== uid) });
  }

  /**
   * The user changes what they keep of a friend by `save`. The list shows `change` from then on, also while the service
   * can't be asked for its own.
   */
  async changeFriend(
    uid: number,
    change: Parameters<FriendUser['copyWith']>[0],
    save: () => Promise<unknown>,
  ): Promise<void> {
    // Taken before the wait: if it no longer holds afterwards, the change is dropped. When `save`
    // rejects, the list stays untouched and the caller gets the error.
    const isCurrent = this.guard();
    await save();
    // Looked up after the wait, so that `change` lands on the newest entry and a friend removed
    // meanwhile isn't brought back.
    const friend = isCurrent() ? this.findFriend(uid) : undefined;
    if (friend) this.upsertLocalFriend(friend.copyWith(change));
  }

  readonly onPacket = ({ type, data }: Packet): void => {
    if (type !== 'friend.accept' && type !== 'friend.delete') return;
    const map = isMap(data) ? data : {};
    if (type === 'friend.accept') this.onAccepted(map);
    else if (map.one_way !== true) this.removeLocalFriend(intOf(map.from_uid));
    void this.refresh();
  };

  protected async load(isCurrent: () => boolean): Promise<void> {
    const { api, clock } = this.parts;
    // The list from before the request. Set against the state after the wait, it shows what
    // changed here meanwhile.
    const asked = this.state.friends;
    const answer = await reuseKnown(await api.friendList(), asked, idOf, clock);
    if (!isCurrent()) return;
    const friends = mergeAnswer({ idOf, asked, known: this.state.friends, answer });
    this.update({ friends, isFriendListKnown: true });
    this.warmFaces(friendAvatars(friends));
  }

  private onAccepted(data: JsonMap): void {
    const user = isMap(data.user) ? data.user : {};
    const candidates = [user.id, data.from_uid, data.to_uid].map((value) => intOf(value));
    // The other side of the friendship, whoever asked first: for viewer 1, the candidates 0, 1 and
    // 9 give 9.
    const id = candidates.find((candidate) => candidate > 0 && candidate !== this.parts.viewerUid());
    if (!id) return;
    sessionSlots.friendAccepted(id);
    const nickname = lineOf(user.nickname);
    const username = lineOf(user.username ?? user.vemo_id);
    const avatar = textOf(user.avatar);
    this.upsertLocalFriend(new FriendUser({ id, nickname, username, avatar, relation: 'friend' }));
  }
}
