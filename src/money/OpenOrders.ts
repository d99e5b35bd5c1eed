import { debugLog } from '@/base';
import type { Preferences } from '@/platform';

export interface Order {
  kind: 'red_packet' | 'transfer' | 'qr_pay' | 'withdraw' | 'vip';
  /** Who or what is paid. */
  to: string | number;
  amountFen: number;
}

interface Parts {
  preferences: Pick<Preferences, 'keys' | 'set' | 'remove'>;
  /** What the device has now, with what other tabs have written. */
  storedKeys: () => Promise<string[]>;
  viewerUid: () => number;
}

interface OpenOrder extends Order {
  requestId: string;
  key: string;
}

/**
 * The payments that the service was asked for and hasn't answered. Each has an id, under which it is made once however
 * often it is asked for, so the id outlives the page and the app. Another amount or receiver is another order.
 */
export class OpenOrders {
  /** Those of this tab, also where the device keeps nothing. */
  private readonly begun = new Set<string>();

  constructor(private readonly parts: Parts) {}

  /** The amounts without an answer, of everything or of one receiver. */
  async amountsOf(kind: Order['kind'], to?: Order['to']): Promise<number[]> {
    const orders = await this.find((order) => order.kind === kind && (to ?? order.to) === order.to);
    return orders.map(({ amountFen }) => amountFen);
  }

  /** Keeps the order until `end` is called. An open one goes on under its id. */
  async begin({ kind, to, amountFen }: Order): Promise<{ requestId: string; end: () => Promise<void> }> {
    const { preferences } = this.parts;
    const { prefix } = this;
    const [open] = await this.find(
      (order) => order.kind === kind && order.to === to && order.amountFen === amountFen,
    );
    const requestId = open?.requestId ?? crypto.getRandomValues(new Uint32Array(4)).join('-');
    const key = open?.key ?? prefix + JSON.stringify([kind, to, amountFen, requestId]);
    const attempt = (work: Promise<void>) =>
      work.catch((error) => debugLog('[money]', 'the device refuses to keep orders:', error));
    this.begun.add(key);
    if (!open) await attempt(preferences.set(key, true));
    const end = () => {
      this.begun.delete(key);
      return attempt(preferences.remove(key));
    };
    return { requestId, end };
  }

  /** All that is known of an order stands in its key: of other tabs only the keys can be read. */
  private async find(isWanted: (order: OpenOrder) => boolean): Promise<OpenOrder[]> {
    const { preferences, storedKeys } = this.parts;
    const { prefix } = this;
    const stored = await storedKeys().catch(() => preferences.keys());
    return [...new Set([...stored, ...this.begun])]
      .filter((key) => key.startsWith(prefix))
      .map((key) => {
        const [kind, to, amountFen, requestId] = JSON.parse(key.slice(prefix.length));
        return { kind, to, amountFen, requestId, key };
      })
      .filter(isWanted);
  }

  private get prefix(): string {
    return `im_open_order_${this.parts.viewerUid()}_`;
  }
}
