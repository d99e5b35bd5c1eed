import { type Clock, debugLog, intOf, isMap, type JsonValue, parseTime, Store, textOf } from '@/base';
import type { Preferences } from '@/platform';
import type { ImApiService } from '@/service';
import { decodeStored } from '@/session';

interface Parts {
  preferences: Preferences;
  api: Pick<ImApiService, 'vipStatus'>;
  clock: Clock;
  viewerUid: () => number;
}

interface VipState {
  isVip: boolean;
  /** When the membership ends; empty without one. */
  expireAt: string;
  /** What was bought last, such as "month". */
  plan: string;
  /** How many people the user's groups may have. */
  mostMembers: number;
}

const noMember: VipState = { isVip: false, expireAt: '', plan: '', mostMembers: 500 };
const memberLimit = 1000;

/** The membership of the signed-in user. */
export class VipStore extends Store<VipState> {
  private reloads = 0;

  constructor(private readonly parts: Parts) {
    super(noMember);
  }

  /** Empty for who is no member, or is one without end. */
  get expireText(): string {
    const endsMs = parseTime(this.state.expireAt);
    if (!this.state.isVip || endsMs === undefined) return '';
    const end = new Date(endsMs);
    const twoDigits = (value: number) => String(value).padStart(2, '0');
    return `有效期至${end.getFullYear()}-${twoDigits(end.getMonth() + 1)}-${twoDigits(end.getDate())}`;
  }

  /** What the device remembers decides until the service answers, and when it doesn't. Never fails. */
  async reload(): Promise<void> {
    const { preferences, api, viewerUid } = this.parts;
    const reload = ++this.reloads;
    const uid = viewerUid();
    const key = `im_vip_status_${uid}`;
    if (uid < 1) return this.clearMemory();
    try {
      await preferences.load();
      if (reload !== this.reloads) return;
      this.update(this.read(decodeStored(preferences.getString(key) ?? '')));
      const status = await api.vipStatus();
      if (reload !== this.reloads) return;
      this.update(this.read(status));
      const { is_vip, expire_at, plan, limits } = status;
      await preferences.set(key, JSON.stringify({ is_vip, expire_at, plan, limits }));
    } catch (error) {
      debugLog('[vip]', 'status sync failed:', error);
    }
  }

  clearMemory(): void {
    this.reloads++;
    this.update(noMember);
  }

  private read(status: JsonValue | undefined): VipState {
    if (!isMap(status)) return noMember;
    const expireAt = textOf(status.expire_at).trim();
    const endsMs = parseTime(expireAt);
    const isVip = status.is_vip === true && (endsMs === undefined || endsMs > this.parts.clock.now());
    if (!isVip) return noMember;
    const limits = isMap(status.limits) ? status.limits : {};
    const mostMembers = intOf(limits.group_members) || memberLimit;
    return { isVip, expireAt, plan: textOf(status.plan), mostMembers };
  }
}
