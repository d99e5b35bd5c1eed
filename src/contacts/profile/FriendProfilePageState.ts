/*
 * Holds what a person's card shows and carries out its actions. The constructor fills the state
 * from the friend list or, failing that, from the person passed in. Entering the page then
 * subscribes to the list and starts the check for sent requests, the moments and, for a stranger
 * met in a group, the group's rule. These run side by side, and a friend request can be sent only
 * once both checks have ended. The person and the friend flag come from one lookup, so they change
 * together.
 */
import { type Clock, debugLog, errorText, intOf, type JsonMap, PageState } from '@/base';
import { publicNameOf } from '@/directory';
import type { ParamsOf } from '@/nav';
import type { FriendUser, GroupInfo, ImApiService, UserSession } from '@/service';
import {
  type FriendList,
  type GroupInfoCache,
  isAnswerable,
  type PendingFriendApplyStore,
  sessionEpoch,
} from '@/session';
import { greetingFor, sourceOf } from './greeting';
import { groupRuleFor } from './groupRule';
import { momentPreviewUrls } from './momentPreviewUrls';

/** A request that waits already shows without a flicker; a slow answer keeps nobody from asking. */
const longestRequestCheckMs = 1000;

interface FriendProfileState {
  friend: FriendUser;
  isFriend: boolean;
  /** An action of the card runs. */
  isBusy: boolean;
  /** A friend request is on its way. */
  isAsking: boolean;
  momentPreviews: readonly string[];
  isLoadingMoments: boolean;
  /** The group in which the two met lets its members not become friends. */
  isForbidden: boolean;
  isCheckingGroup: boolean;
  /** Whether the user has asked this person already isn't known yet, but will be in a moment. */
  isCheckingRequest: boolean;
  groupNickname: string;
}

interface FriendProfileParts {
  clock: Clock;
  api: Pick<ImApiService, 'momentUser' | 'groupInfo' | 'setFriendPerm'>;
  friends: Pick<FriendList, 'findFriend' | 'state' | 'subscribe' | 'upsertLocalFriend' | 'changeFriend'>;
  pending: Pick<
    PendingFriendApplyStore,
    'ensureLoaded' | 'contains' | 'mark' | 'clear' | 'ask' | 'sentApplies'
  >;
  groups: Pick<GroupInfoCache, 'loadSync' | 'save'>;
  me: () => UserSession | null;
  refreshHome: () => Promise<void>;
  tip: (text: string) => void;
}

/** What the card of another user shows, in step with the friend list and with the requests that were sent. */
export class FriendProfilePageState extends PageState<FriendProfileState> {
  private unsubscribe = () => {};
  /**
   * The number of the newest load. An answer to an older one is dropped, so a slow early request
   * can't replace newer previews.
   */
  private momentLoads = 0;

  constructor(
    private readonly met: ParamsOf<'friend-profile'>,
    private readonly parts: FriendProfileParts,
  ) {
    super({
      ...known(met.user, parts),
      isBusy: false,
      isAsking: false,
      momentPreviews: [],
      isLoadingMoments: true,
      isForbidden: false,
      isCheckingGroup: false,
      isCheckingRequest: false,
      groupNickname: '',
    });
    const { isFriend } = this.state;
    // Done after super, because groupId reads a constructor property that is assigned only once
    // super has returned. For a friend neither check is needed.
    this.update({ isCheckingGroup: this.groupId !== '' && !isFriend, isCheckingRequest: !isFriend });
  }

  override enter(): void {
    super.enter();
    this.unsubscribe = this.parts.friends.subscribe(() => this.follow());
    // Catches what the list changed between the constructor and now.
    this.follow();
    // Frees the add tile after a second even if the list of requests hasn't come. The check itself
    // goes on, and can still set the relation to 'applying' later.
    this.parts.clock.after(longestRequestCheckMs, () => this.update({ isCheckingRequest: false }));
    void this.followRequests();
    void this.loadMoments();
    if (this.state.isCheckingGroup) void this.loadGroupRule();
  }

  override leave(): void {
    super.leave();
    this.unsubscribe();
  }

  async addFriend(): Promise<void> {
    const { isCheckingGroup, isCheckingRequest, isForbidden, isBusy, isFriend, friend } = this.state;
    const { pending, me, refreshHome, friends } = this.parts;
    if (isCheckingGroup || isCheckingRequest || isBusy || isFriend || friend.relation === 'applying') return;
    if (isForbidden) return this.tip('群主已开启禁止群内互加');
    const epoch = sessionEpoch();
    this.update({ isBusy: true, isAsking: true });
    try {
      const { groupId } = this;
      const words = greetingFor(this.met, publicNameOf({ groupId }), me());
      const outcome = await pending.ask(friend.id, words, { source: sourceOf(this.met), groupId });
      // The answer belongs to a session that is over, so the friend list and the relation are left
      // alone; only the flags are reset below.
      if (epoch !== sessionEpoch()) return;
      if (outcome === 'accepted') {
        // Goes into the local list before the refresh, so that showing a friend needn't wait for
        // the service.
        friends.upsertLocalFriend(friend.copyWith({ relation: 'friend', status: 'normal' }));
        await refreshHome();
        this.tip('已添加为好友，可以开始聊天了');
      } else {
        // Any outcome but 'accepted' leaves the request waiting; 'sent' differs from the others
        // only in the message.
        this.setRelation('applying');
        this.tip(outcome === 'sent' ? '好友申请已发送' : '已发送申请，请等待对方验证');
      }
    } catch (error) {
      const text = errorText(error);
      await pending.clear(friend.id);
      this.setRelation('none');
      // If the group's rule couldn't be loaded, the ban shows itself only in this refusal, which
      // is known by its wording: both words must occur. Any other text is just shown.
      if (this.groupId && text.includes('禁止') && text.includes('互加')) this.update({ isForbidden: true });
      this.tip(text);
    } finally {
      this.update({ isBusy: false, isAsking: false });
    }
  }

  async loadMoments(): Promise<void> {
    const { friend } = this.state;
    const load = ++this.momentLoads;
    try {
      // For somebody whose moments are hidden the row is emptied without a request.
      const moments = hidesMoments(friend) ? [] : await this.parts.api.momentUser(friend.id, 20);
      if (load === this.momentLoads) this.update({ momentPreviews: momentPreviewUrls(moments) });
    } catch {
      // The row stays as it is.
    }
    this.update({ isLoadingMoments: false });
  }

  async setTags(tags: string): Promise<void> {
    const { api, friends, refreshHome } = this.parts;
    const { id } = this.state.friend;
    this.update({ isBusy: true });
    try {
      await friends.changeFriend(id, { tags }, () => api.setFriendPerm(id, { tags }));
      await refreshHome();
    } catch (error) {
      this.tip(errorText(error));
    } finally {
      this.update({ isBusy: false });
    }
  }

  private get groupId(): string {
    // Absent and blank ids both become '', which means that no group rule is loaded.
    return this.met.groupId?.trim() ?? '';
  }

  private follow(): void {
    // Read before the update, which replaces the friend. If hideTheirMoments goes from false to
    // true, the two differ and the load that follows empties the row.
    const hidMoments = hidesMoments(this.state.friend);
    this.update(known(this.state.friend, this.parts));
    const { friend, isFriend } = this.state;
    if (hidesMoments(friend) !== hidMoments) void this.loadMoments();
    if (isFriend && friend.status !== 'black') void this.parts.pending.clear(friend.id);
  }

  /** A request that the device or the person's entry knows of shows at once; the service's own list then decides. */
  private async followRequests(): Promise<void> {
    const { pending, clock } = this.parts;
    const { id } = this.state.friend;
    try {
      await pending.ensureLoaded();
      // The person may have become a friend during the wait, and setting a relation now would
      // overwrite that. It is asked again after the waits below for the same reason.
      if (this.state.isFriend) return;
      if (pending.contains(id)) this.setRelation('applying');
      const applies = await pending.sentApplies();
      // Counts only a request to this very person that can still be answered at the clock's
      // present time.
      const isWaiting = (apply: JsonMap) => intOf(apply.to_uid) === id && isAnswerable(apply, clock.now());
      if (applies.some(isWaiting)) await pending.mark(id);
      if (this.state.isFriend) return;
      // Somebody who came in as 'applying' but has no mark after the list was read goes back to
      // 'none', which brings the add tile back.
      if (pending.contains(id)) this.setRelation('applying');
      else if (this.state.friend.relation === 'applying') this.setRelation('none');
    } catch (error) {
      debugLog('[im]', 'the sent friend requests could not be read:', error);
    } finally {
      this.update({ isCheckingRequest: false });
    }
  }

  private setRelation(relation: string): void {
    // Changes the card's copy, not the friend list. On the next change of the list, an entry there
    // replaces this copy.
    this.update({ friend: this.state.friend.copyWith({ relation }) });
  }

  private async loadGroupRule(): Promise<void> {
    const { groups, api } = this.parts;
    const cached = groups.loadSync(this.groupId);
    // A cached group ends the check at once, and the service's answer then replaces its rule. If
    // the request fails, the cached rule stays; without one, asking is allowed.
    if (cached) this.applyGroup(cached);
    try {
      const group = await api.groupInfo(this.groupId);
      this.applyGroup(group);
      void groups.save(group);
    } catch {
      this.update({ isCheckingGroup: false });
    }
  }

  private applyGroup(group: GroupInfo): void {
    const rule = groupRuleFor(group, this.state.friend.id, this.parts.me()?.id ?? 0);
    this.update({ ...rule, isCheckingGroup: false });
  }

  private tip(text: string): void {
    // An answer may come after the card was left; its message is then dropped.
    if (this.isShown) this.parts.tip(text);
  }
}

const hidesMoments = ({ hideTheirMoments, chatOnly }: FriendUser) => hideTheirMoments || chatOnly;

/**
 * The person as the friend list has them, or else as they were. Whoever opens the card may still hold somebody for a
 * friend who has left the list since.
 */
function known(friend: FriendUser, { friends }: Pick<FriendProfileParts, 'friends'>) {
  const entry = friends.findFriend(friend.id);
  // A missing entry proves something only once the list is known. Somebody passed in as 'friend'
  // without an entry then becomes 'none'; while the list is still unknown, they stay a friend.
  const isGone = !entry && friend.relation === 'friend' && friends.state.isFriendListKnown;
  const person = entry ?? (isGone ? friend.copyWith({ relation: 'none', status: 'normal' }) : friend);
  return {
    friend: person,
    isFriend: (entry !== undefined && entry.status !== 'black') || person.relation === 'friend',
  };
}
