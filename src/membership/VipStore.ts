import {
  type Clock,
  debugLog,
  intOf,
  isMap,
  type JsonMap,
  LatestAnswer,
  parseTime,
  Store,
  textOf,
} from '@/base';
import type { Preferences } from '@/platform';
import type { ImApiService } from '@/service';
import { decodeStored } from '@/session';
import { dayText } from '@/ui';

interface Parts {
  preferences: Preferences;
  api: Pick<ImApiService, 'vipStatus'>;
  clock: Clock;
  viewerUid: () => number;
}

interface VipState {
  /** Undefined while nobody knows. */
  isVip: boolean | undefined;
  /** When the membership ends; empty without one. */
  expireAt: string;
  /** What was bought last, such as "month". */
  plan: string;
  /** How many people the user's groups may have. */
  mostMembers: number;
}

const memberLimit = 1000;
const noMember: VipState = { isVip: false, expireAt: '', plan: '', mostMembers: 500 };
/** Who may be a member isn't held back: the service decides itself about what takes a membership. */
const unknown: VipState = { isVip: undefined, expireAt: '', plan: '', mostMembers: memberLimit };

/** The membership of the signed-in user. */
export class VipStore extends Store<VipState> {
  private readonly answers = new LatestAnswer();

  constructor(private readonly parts: Parts) {
    super(unknown);
  }

  /** Empty for who is no member, or is one without end. */
  get expireText(): string {
    const endsMs = parseTime(this.state.expireAt);
    if (!this.state.isVip || endsMs === undefined) return '';
    return `有效期至${dayText(new Date(endsMs))}`;
  }

  /**
   * What the device remembers decides until the service answers, and when it doesn't. Never fails; gives false
   * without an answer.
   */
  async reload(): Promise<boolean> {
    const { preferences, viewerUid } = this.parts;
    const uid = viewerUid();
    if (uid < 1) {
      this.clearMemory();
      return true;
    }
    const question = this.answers.ask();
    try {
      await preferences.load();
      if (this.answers.isOvertaken(question)) return true;
      const kept = decodeStored(preferences.getString(keyOf(uid)) ?? '');
      if (isMap(kept)) this.update(this.read(kept));
      await this.askForStatus();
      return true;
    } catch (error) {
      debugLog('[vip]', 'status sync failed:', error);
      return false;
    }
  }

  /** Gives the service's answer, which also tells what memberships there are, or fails without one. */
  async askForStatus(): Promise<JsonMap> {
    const uid = this.parts.viewerUid();
    const question = this.answers.ask();
    const status = await this.parts.api.vipStatus();
    if (this.answers.take(question)) this.keep(uid, status);
    return status;
  }

  /** Gives the service's answer to a payment, and keeps the status that it holds. */
  async learnFrom(payment: Promise<JsonMap>): Promise<JsonMap> {
    const uid = this.parts.viewerUid();
    const status = await payment;
    if (uid !== this.parts.viewerUid()) return status;
    // Whatever is still on its way was asked before, and may not know of the payment.
    this.answers.overtake();
    if (status.is_vip !== undefined) this.keep(uid, status);
    return status;
  }

  clearMemory(): void {
    this.answers.overtake();
    this.update(unknown);
  }

  private keep(uid: number, status: JsonMap): void {
    this.update(this.read(status));
    const { is_vip, expire_at, plan, limits } = status;
    this.parts.preferences
      .set(keyOf(uid), JSON.stringify({ is_vip, expire_at, plan, limits }))
      .catch((error) => debugLog('[vip]', 'storing the status failed:', error));
  }

  private read(status: JsonMap): VipState {
    const expireAt = textOf(status.expire_at).trim();
    const endsMs = parseTime(expireAt);
    const isVip = status.is_vip === true && (endsMs === undefined || endsMs > this.parts.clock.now());
    if (!isVip) return noMember;
    const limits = isMap(status.limits) ? status.limits : {};
    const mostMembers = intOf(limits.group_members) || memberLimit;
    return { isVip, expireAt, plan: textOf(status.plan), mostMembers };
  }
}

function keyOf(uid: number): string {
  return `im_vip_status_${uid}`;
}
