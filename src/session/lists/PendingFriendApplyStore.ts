import { type Clock, decodeJson, errorText, intOf, type JsonMap, Store, textOf } from '@/base';
import type { Preferences } from '@/platform';
import type { ImApiService } from '@/service';
import { sessionEpoch } from '../sessionResets';
import { ownKey } from '../settings/ownKey';
import { isAnswerable } from './FriendRequests';

const storageKey = 'im_pending_friend_apply_uids_v1';
const isWaitingText = /已发送过申请|请等待对方/;

/** "sent" now, or "waiting" since an earlier time. */
export type AskOutcome = 'accepted' | 'sent' | 'waiting';

interface PendingFriendApplyState {
  /** The account whose marks these are. */
  ownerUid: number;
  marked: ReadonlySet<number>;
}

/** The people whom the user has asked to become friends, marked on the device until they answer. */
export class PendingFriendApplyStore extends Store<PendingFriendApplyState> {
  constructor(
    private readonly preferences: Preferences,
    private readonly api: Pick<ImApiService, 'applyFriend' | 'applyList'>,
    private readonly clock: Clock,
    private readonly myUid: () => number,
  ) {
    super({ ownerUid: 0, marked: new Set() });
  }

  async ensureLoaded(): Promise<void> {
    await this.preferences.load();
    const ownerUid = this.myUid();
    if (ownerUid !== this.state.ownerUid) this.update({ ownerUid, marked: this.read(ownerUid) });
  }

  /** Answers from memory. */
  contains(uid: number): boolean {
    const { ownerUid, marked } = this.state;
    return ownerUid === this.myUid() && marked.has(uid);
  }

  async mark(uid: number): Promise<void> {
    if (uid < 1) return;
    await this.ensureLoaded();
    const { marked } = this.state;
    if (!marked.has(uid)) await this.keep([...marked, uid]);
  }

  async clear(uid: number): Promise<void> {
    if (uid < 1) return;
    await this.ensureLoaded();
    const { marked } = this.state;
    if (marked.has(uid)) await this.keep([...marked].filter((other) => other !== uid));
  }

  /**
   * Asks somebody to become a friend, and marks them while they haven't answered. Fails with a text for the user
   * when the request wasn't taken; a mark made before is then the caller's to clear.
   */
  async ask(uid: number, message: string, from: { source?: string; groupId?: string }): Promise<AskOutcome> {
    const epoch = sessionEpoch();
    let outcome: AskOutcome;
    try {
      const reply = await this.api.applyFriend(uid, message, from);
      outcome = textOf(reply.status) === 'accepted' ? 'accepted' : 'sent';
    } catch (error) {
      if (!isWaitingText.test(errorText(error))) throw error;
      outcome = 'waiting';
    }
    if (epoch === sessionEpoch()) await (outcome === 'accepted' ? this.clear(uid) : this.mark(uid));
    return outcome;
  }

  /**
   * The requests that the user has sent. Marks without a request that can still be answered go, or nobody could ask
   * those people again.
   */
  async sentApplies(): Promise<JsonMap[]> {
    await this.ensureLoaded();
    const { marked } = this.state;
    const epoch = sessionEpoch();
    const applies = await this.api.applyList('send');
    if (epoch !== sessionEpoch()) return applies;
    const nowMs = this.clock.now();
    const waiting = new Set(
      applies.filter((apply) => isAnswerable(apply, nowMs)).map((apply) => intOf(apply.to_uid)),
    );
    await Promise.all([...marked].filter((uid) => !waiting.has(uid)).map((uid) => this.clear(uid)));
    return applies;
  }

  /** For the start of a session: people may have answered since the last one. Gives false when nobody can say. */
  async review(): Promise<boolean> {
    await this.ensureLoaded();
    if (this.state.marked.size < 1) return true;
    return this.sentApplies().then(
      () => true,
      () => false,
    );
  }

  private keyOf(ownerUid: number): string {
    return ownKey(this.preferences, storageKey, ownerUid);
  }

  private read(ownerUid: number): Set<number> {
    try {
      const stored = decodeJson(this.preferences.getString(this.keyOf(ownerUid)) ?? '[]');
      return new Set(
        (Array.isArray(stored) ? stored : []).map((value) => intOf(value)).filter((uid) => uid > 0),
      );
    } catch {
      // Unreadable: nobody is marked.
      return new Set();
    }
  }

  private async keep(uids: readonly number[]): Promise<void> {
    this.update({ marked: new Set(uids) });
    await this.preferences.set(this.keyOf(this.state.ownerUid), JSON.stringify(uids)).catch(() => {});
  }
}
