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

interface IdPage {
  isLoading: boolean;
  /** Undefined until the service has said. */
  quota: { canChange: boolean; remaining: number; yearly: number } | undefined;
}

/** How often the account ID may still be changed. The service decides; here is refused early only. */
export class ParleyIdPageState extends PageState<IdPage> {
  constructor(private readonly parts: Parts) {
    super({ isLoading: true, quota: undefined });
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
      const quota = {
        canChange: known.vemo_id_can_change === '1',
        remaining: intOf(known.vemo_id_change_remain),
        yearly: intOf(known.vemo_id_changes_per_year),
      };
      this.update({ quota });
    } catch {
      // What was known stays.
    }
    this.update({ isLoading: false });
  }

  async modify(): Promise<void> {
    const { membership, toast, askToJoin, join, change } = this.parts;
    const { isLoading, quota } = this.state;
    const { isVip } = membership.state;
    if (isLoading) return;
    if (isVip === false) {
      if (!(await askToJoin()) || !this.isShown) return;
      await join();
    } else if (isVip && quota) {
      const { canChange, remaining, yearly } = quota;
      if (!canChange || remaining < 1)
        return toast(`本年度澜朵号修改次数已用完（每年 ${yearly < 1 ? 3 : yearly} 次）`);
      if (!(await change())) return;
    }
    if (this.isShown) await this.reload();
  }

  /** What the button does: see `modify`. */
  buttonLabel(isVip: boolean | undefined): string {
    const { isLoading, quota } = this.state;
    if (isVip === false) return '开通 VIP 后可修改';
    if (isLoading) return '修改澜朵号';
    if (!isVip || !quota) return '重试';
    return quota.canChange ? '修改澜朵号' : '本年度次数已用完';
  }

  hint(isVip: boolean | undefined): string {
    const { isLoading, quota } = this.state;
    if (isLoading) return '加载中…';
    if (isVip === false)
      return '自定义澜朵号为 VIP 专属权益。开通会员后，每年可修改 3 次；普通用户不支持修改。';
    if (!isVip || !quota) return '页面加载失败';
    const { yearly, remaining } = quota;
    if (yearly < 1) return '自定义澜朵号为 VIP 专属权益，每年可修改 3 次。';
    return `澜朵号是账号的唯一凭证，对澜朵好友可见。VIP 每年可修改 ${yearly} 次，本年度还可修改 ${remaining} 次。`;
  }
}
