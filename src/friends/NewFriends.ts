/*
 * Keeps the list of friend requests current while its page is open, and accepts them one by one or
 * all together. Entering starts listening for packets and loads the list, and leaving stops the
 * listening. After an acceptance the friend goes into the local list, then the home data and the
 * requests are loaded again. Two guards cover the waits: `loads` drops outdated answers, and the
 * session epoch keeps results from crossing into another session.
 */
import { type Clock, errorText, PageState } from '@/base';
import type { ImApiService } from '@/service';
import {
  type FriendList,
  type FriendRequests,
  type ImClient,
  type PendingFriendApplyStore,
  type SessionController,
  sessionEpoch,
} from '@/session';
import { type FriendApply, mergeApplies } from './FriendApply';

interface NewFriendsState {
  applies: readonly FriendApply[];
  loading: boolean;
  hasFailed: boolean;
  acceptingAll: boolean;
  /** Requests whose acceptance is on its way. */
  accepting: ReadonlySet<string>;
  /** Requests whose whole greeting is shown. */
  expanded: ReadonlySet<string>;
}

interface NewFriendsParts {
  clock: Clock;
  api: Pick<ImApiService, 'applyList' | 'handleApply'>;
  im: Pick<ImClient, 'onPacket'>;
  session: Pick<SessionController, 'myUid' | 'refreshHome'>;
  friends: Pick<FriendList, 'upsertLocalFriend'>;
  requests: Pick<FriendRequests, 'refresh'>;
  pending: Pick<PendingFriendApplyStore, 'sentApplies'>;
  toast: (message: string) => void;
  /** Whether so many requests are to be accepted at once. */
  confirmAll: (count: number) => Promise<boolean>;
}

/** The friend requests that the user received and sent. */
export class NewFriends extends PageState<NewFriendsState> {
  private loads = 0;
  /**
   * Does nothing until `enter` replaces it, so `leave` can call it without a check.
   */
  private stopListening = () => {};

  constructor(private readonly parts: NewFriendsParts) {
    super({
      applies: [],
      loading: true,
      hasFailed: false,
      acceptingAll: false,
      accepting: new Set(),
      expanded: new Set(),
    });
  }

  override enter(): void {
    super.enter();
    this.stopListening = this.parts.im.onPacket(({ type }) => {
      // Calls `fetch` rather than `load`, so news from the service doesn't set the loading flag on
      // a list that is being read.
      if (type === 'friend.apply' || type === 'friend.accept') void this.fetch();
    });
    void this.load();
  }

  override leave(): void {
    this.stopListening();
    super.leave();
  }

  get waiting(): readonly FriendApply[] {
    // Worked out from the clock at each call, so a request can drop out with age although the
    // state hasn't changed.
    const nowMs = this.parts.clock.now();
    return this.state.applies.filter((apply) => apply.waitsForMe(nowMs));
  }

  async load(): Promise<void> {
    this.update({ loading: true });
    await this.fetch();
  }

  expand({ id }: FriendApply): void {
    this.update({ expanded: new Set(this.state.expanded).add(id) });
  }

  async accept(apply: FriendApply): Promise<void> {
    // A second tap on the same request is ignored, while different requests may be accepted side
    // by side.
    if (this.state.accepting.has(apply.id)) return;
    const epoch = sessionEpoch();
    this.update({ accepting: new Set(this.state.accepting).add(apply.id) });
    try {
      await this.befriend(apply);
      await this.showAccepted(epoch, '已通过，可以开始聊天了');
    } catch (error) {
      this.say(errorText(error));
    } finally {
      // Starts from the set as it is now, not as it was before the wait, or other acceptances
      // begun meanwhile would be lost.
      this.update({ accepting: new Set([...this.state.accepting].filter((id) => id !== apply.id)) });
    }
  }

  async acceptAll(): Promise<void> {
    // Taken once, before the dialog, so exactly the requests that were counted and confirmed are
    // handled. Any that arrive later stay for the next time.
    const { waiting } = this;
    if (waiting.length === 0 || this.state.acceptingAll) return;
    const epoch = sessionEpoch();
    if (!(await this.parts.confirmAll(waiting.length)) || !this.isShown) return;
    this.update({ acceptingAll: true });
    let failures = 0;
    for (const apply of waiting) {
      // Stops as soon as the session changes, since the remaining requests belong to the earlier
      // one.
      if (epoch !== sessionEpoch()) break;
      // One request after another. A failure is counted and doesn't keep the rest from being
      // accepted.
      await this.befriend(apply).catch(() => failures++);
    }
    await this.showAccepted(
      epoch,
      failures > 0 ? `已处理，其中 ${failures} 条失败` : '已全部通过，可以开始聊天了',
    );
    this.update({ acceptingAll: false });
  }

  private async befriend(apply: FriendApply): Promise<void> {
    const epoch = sessionEpoch();
    await this.parts.api.handleApply(apply.id);
    if (epoch === sessionEpoch()) this.parts.friends.upsertLocalFriend(apply.toUser('friend'));
  }

  private async showAccepted(epoch: number, message: string): Promise<void> {
    if (epoch !== sessionEpoch()) return;
    // The home data is refreshed even if the page has been left, but the list and the toast matter
    // only while it is shown.
    await this.parts.session.refreshHome();
    if (!this.isShown) return;
    await this.load();
    this.say(message);
  }

  private async fetch(): Promise<void> {
    const { api, pending, session, requests } = this.parts;
    // Each fetch takes the next number. If fetch 1 is slow and fetch 2 starts meanwhile, the
    // answer of 1 is dropped because 1 is no longer `loads`.
    const load = ++this.loads;
    const epoch = sessionEpoch();
    try {
      // Both lists are needed, so if one fails, neither is used and the earlier requests stay in
      // place.
      const [received, sent] = await Promise.all([api.applyList('recv'), pending.sentApplies()]);
      if (load !== this.loads || epoch !== sessionEpoch()) return;
      this.update({ applies: mergeApplies(received, sent, session.myUid), loading: false, hasFailed: false });
      await requests.refresh();
    } catch (error) {
      if (load !== this.loads) return;
      this.update({ loading: false, hasFailed: true });
      this.say(errorText(error));
    }
  }

  private say(message: string): void {
    if (this.isShown) this.parts.toast(message);
  }
}
