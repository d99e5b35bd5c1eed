import type { ImApiService } from '@/service';

type Switches = Readonly<Record<string, boolean>>;

/** The wallet's switches, which the service keeps for each account. They are asked for once. */
export class WalletUiPrefs {
  private switches: Switches | undefined;
  private generation = 0;

  constructor(private readonly api: Pick<ImApiService, 'walletPrefs'>) {}

  async getBool(key: string, def = false): Promise<boolean> {
    const switches = await this.load();
    return Object.hasOwn(switches, key) ? switches[key]! : def;
  }

  /** Belongs to a change of account: an answer that is still on its way isn't kept. */
  reset(): void {
    this.switches = undefined;
    this.generation++;
  }

  private async load(): Promise<Switches> {
    if (this.switches) return this.switches;
    const { generation } = this;
    const { password_free, wallet_show_ledger } = await this.api.walletPrefs().catch(() => ({}) as never);
    const switches = {
      password_free: password_free === true,
      wallet_show_ledger: wallet_show_ledger !== false,
    };
    if (generation === this.generation) this.switches = switches;
    return switches;
  }
}
