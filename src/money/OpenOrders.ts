import { type Clock, debugLog, type JsonMap, randomId } from '@/base';
import type { Preferences } from '@/platform';

export interface Order {
  kind: 'red_packet' | 'transfer' | 'qr_pay' | 'withdraw' | 'vip';
  /** Who or what is paid. */
  to: string | number;
  amountFen: number;
}

export interface OpenOrder extends Order {
  requestId: string;
  /** When it was last sent. */
  sentMs: number;
  /** Its preference, which is named after its user too. */
  key: string;
}

export type OrderOutcome = 'paid' | 'unpaid';

interface Parts {
  clock: Clock;
  preferences: Pick<Preferences, 'keys' | 'getNumber' | 'set' | 'remove'>;
  /** What the device has now, with what other tabs have written. */
  storedEntries: () => Promise<[string, unknown][]>;
  orderStatus: (requestIds: readonly string[]) => Promise<JsonMap>;
  viewerUid: () => number;
}

/** So long a request that the service doesn't know may still be on its way. */
const underWayMs = 24 * 3600_000;

/**
 * The payments that the service was asked for and hasn't answered. Each has an id, under which it is made once however
 * often it is asked for, so the id outlives the page and the app. Another amount or receiver is another order.
 */
export class OpenOrders {
  /** What this tab has sent and when, or null for what it has ended. It holds also where the device keeps nothing. */
  private readonly own = new Map<string, number | null>();

  constructor(private readonly parts: Parts) {}

  /** Those of all receivers or of one, the oldest first. */
  async list(kind: Order['kind'], to?: Order['to']): Promise<OpenOrder[]> {
    const { preferences, storedEntries } = this.parts;
    const { prefix } = this;
    const stored = await storedEntries().catch(() =>
      preferences.keys().map((key): [string, unknown] => [key, preferences.getNumber(key)]),
    );
    return [...new Map([...stored, ...this.own])]
      .filter(
        (entry): entry is [string, number] => entry[0].startsWith(prefix) && typeof entry[1] === 'number',
      )
      .map(([key, sentMs]): OpenOrder => {
        const [kind, to, amountFen, requestId] = JSON.parse(key.slice(prefix.length));
        return { kind, to, amountFen, requestId, key, sentMs };
      })
      .filter((order) => order.kind === kind && (to ?? order.to) === order.to)
      .sort((a, b) => a.sentMs - b.sentMs);
  }

  /** Keeps an order that is about to be sent, until it is ended. An open one goes on under its id. */
  async begin(order: Order | OpenOrder): Promise<OpenOrder> {
    const { kind, to, amountFen } = order;
    const requestId = 'requestId' in order ? order.requestId : randomId();
    const key = this.prefix + JSON.stringify([kind, to, amountFen, requestId]);
    const sentMs = this.parts.clock.now();
    this.own.set(key, sentMs);
    await this.parts.preferences.set(key, sentMs).catch(logRefusal);
    return { kind, to, amountFen, requestId, key, sentMs };
  }

  end({ key }: OpenOrder): Promise<void> {
    this.own.set(key, null);
    return this.parts.preferences.remove(key).catch(logRefusal);
  }

  /**
   * Asks the service what became of orders, without paying. The returned function tells it for one of them: nothing
   * while it may still arrive, or when the service hasn't said.
   */
  async ask(orders: readonly OpenOrder[]): Promise<(order: OpenOrder) => OrderOutcome | undefined> {
    const { orderStatus, clock } = this.parts;
    const statuses = await orderStatus(orders.map(({ requestId }) => requestId)).catch((): JsonMap => ({}));
    return ({ requestId, sentMs }) => {
      const status = statuses[requestId];
      if (status === 'paid') return 'paid';
      const isLost = status === 'unknown' && clock.now() - sentMs > underWayMs;
      return status === 'refused' || isLost ? 'unpaid' : undefined;
    };
  }

  private get prefix(): string {
    return `im_open_order_${this.parts.viewerUid()}_`;
  }
}

const logRefusal = (error: unknown) => debugLog('[money]', 'the device refuses to keep orders:', error);
