import { intOf, PageState } from '@/base';
import type { VipStore } from '@/membership';
import type { ProfileExtraStore } from '../ProfileExtraStore';

interface Parts {
  membership: Pick<VipStore, 'reload'> & { state: Pick<VipStore['state'], 'isVip'> };
  extras: Pick<ProfileExtraStore, 'reload'>;
  toast: (message: string) => void;
  askToJoin: () => Promise<boolean>;
  join: () => Promise<unknown>;
  /** Leads through the change. True when it was done. */
  change: () => Promise<boolean | undefined>;
}

interface Quota {
  isLoading: boolean;
  canChange: boolean;
  remaining: number;
  yearly: number;
}

/** How often the account ID may still be changed. The service decides; here is refused early only. */
export class ParleyIdPageState extends PageState<Quota> {
  constructor(private readonly parts: Parts) {
    super({ isLoading: true, canChange: false, remaining: 0, yearly: 0 });
  }

  override enter(): void {
    super.enter();
    void this.reload();
  }

  async reload(): Promise<void> {
    const { membership, extras } = this.parts;
    this.update({ isLoading: true });
    try {
      await membership.reload();
      const known = await extras.reload();
      this.update({
        canChange: known.vemo_id_can_change === '1',
        remaining: intOf(known.vemo_id_change_remain),
        yearly: intOf(known.vemo_id_changes_per_year),
      });
    } catch {
      // What was known stays.
    }
    this.update({ isLoading: false });
  }

  async modify(): Promise<void> {
    const { membership, toast, askToJoin, join, change } = this.parts;
    const { isLoading, canChange, remaining, yearly } = this.state;
    if (isLoading) return;
    if (!membership.state.isVip) {
      if (!(await askToJoin()) || !this.isShown) return;
      await join();
    } else if (!canChange || remaining < 1) {
      return toast(`本年度澜朵号修改次数已用完（每年 ${yearly < 1 ? 3 : yearly} 次）`);
    } else if (!(await change())) return;
    if (this.isShown) await this.reload();
  }

  buttonLabel(isVip: boolean): string {
    if (!isVip) return '开通 VIP 后可修改';
    // Nothing is used up before the service has said so.
    return this.state.canChange || this.state.isLoading ? '修改澜朵号' : '本年度次数已用完';
  }

  hint(isVip: boolean): string {
    const { yearly, remaining } = this.state;
    if (!isVip) return '自定义澜朵号为 VIP 专属权益。开通会员后，每年可修改 3 次；普通用户不支持修改。';
    if (yearly < 1) return '自定义澜朵号为 VIP 专属权益，每年可修改 3 次。';
    return `澜朵号是账号的唯一凭证，对澜朵好友可见。VIP 每年可修改 ${yearly} 次，本年度还可修改 ${remaining} 次。`;
  }
}
