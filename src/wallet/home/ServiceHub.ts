/*
 * Loads the wallet's balance when the page is entered and whenever it is asked again; a failed
 * load leaves the last known balance in place.
 */
import { LatestAnswer, PageState } from '@/base';
import type { ImApiService } from '@/service';

/** The balance beside the wallet's services. Without it the page is as good. */
export class ServiceHub extends PageState<{ balanceFen: number | undefined; isLoading: boolean }> {
  private readonly answers = new LatestAnswer();

  constructor(private readonly api: Pick<ImApiService, 'walletBalance'>) {
    super({ balanceFen: undefined, isLoading: true });
  }

  /**
   * The base class must enter first, as loadBalance does nothing until isShown is true.
   */
  override enter(): void {
    super.enter();
    void this.loadBalance();
  }

  async loadBalance(): Promise<void> {
    if (!this.isShown) return;
    this.update({ isLoading: true });
    const question = this.answers.ask();
    const balanceFen = await this.api.walletBalance().catch(() => undefined);
    // An answer that a later one has overtaken is dropped.
    if (balanceFen !== undefined && this.answers.take(question)) this.update({ balanceFen });
    this.update({ isLoading: false });
  }
}
