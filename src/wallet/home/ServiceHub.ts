import { PageState } from '@/base';
import type { ImApiService } from '@/service';

/** The balance beside the wallet's services. Without it the page is as good. */
export class ServiceHub extends PageState<{ balanceFen: number | undefined; isLoading: boolean }> {
  constructor(private readonly api: Pick<ImApiService, 'walletBalance'>) {
    super({ balanceFen: undefined, isLoading: true });
  }

  override enter(): void {
    super.enter();
    void this.loadBalance();
  }

  async loadBalance(): Promise<void> {
    if (!this.isShown) return;
    this.update({ isLoading: true });
    const balanceFen = await this.api.walletBalance().catch(() => this.state.balanceFen);
    this.update({ balanceFen, isLoading: false });
  }
}
