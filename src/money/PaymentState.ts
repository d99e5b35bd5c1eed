import { errorText, type JsonMap, PageState, yuan } from '@/base';
import { isOwnRefusal } from '@/service';
import type { OpenOrder, OpenOrders, Order, OrderOutcome } from './OpenOrders';

export interface PaymentParts {
  /** Asks for the pay password. Undefined when the user left. */
  ensurePayPassword: (subtitle: string, amountFen: number) => Promise<string | undefined>;
  /** True when the account may not pay; `tell` says so. */
  blockIfMinorMode: (tell: (message: string) => void) => Promise<boolean>;
  orders: OpenOrders;
  /** Hears that the service was asked to take money, whatever it has answered. */
  onPaid: () => void;
  toast: (message: string) => void;
}

export interface Paying {
  /** From the tap until the outcome is known. */
  isPaying: boolean;
  /**
   * Earlier payments of which nobody knows whether they were made, the oldest first. The page keeps each until it has
   * the service's word on it, whatever other tabs find out meanwhile.
   */
  openOrders?: readonly OpenOrder[];
  /** What the service has said of those that were open when the page opened. */
  endedOrders?: readonly { amountFen: number; outcome: OrderOutcome }[];
}

/** A page that pays. It asks for one payment at a time. */
export abstract class PaymentState<
  State extends Paying,
  Parts extends PaymentParts,
> extends PageState<State> {
  private isSending = false;
  /** The open order that is being paid again, from the tap on. */
  private retried: OpenOrder | undefined;
  private opening: Promise<void> = Promise.resolve();

  /** `to` is missing where the user chooses on the page what is paid: see `paidTo`. */
  constructor(
    protected readonly parts: Parts,
    state: State,
    private readonly about: Pick<Order, 'kind'> & Partial<Pick<Order, 'to'>>,
  ) {
    super(state);
  }

  override enter(): void {
    super.enter();
    this.opening = this.findOpenOrders();
    void this.opening.then(() => this.askAboutOpenOrders());
  }

  /** Who left while the money goes would think that it stays, and pay again. */
  mayLeave(): boolean {
    if (this.isSending) this.parts.toast('正在支付，请稍候…');
    return !this.isSending;
  }

  /** What the page says of earlier payments, one line for each kind of news. */
  get notices(): string[] {
    const { openOrders = [], endedOrders = [] } = this.state;
    const { paidTo } = this;
    const isChosen = ({ to }: OpenOrder) => paidTo === undefined || to === paidTo;
    const ended = (wanted: OrderOutcome) => endedOrders.filter(({ outcome }) => outcome === wanted);
    const line = (orders: readonly { amountFen: number }[], text: string) =>
      orders.length > 0 ? [`${orders.map(({ amountFen }) => yuan(amountFen)).join('、')} ${text}`] : [];
    return [
      ...line(ended('paid'), '此前已支付成功。再次支付将是一笔新的付款'),
      ...line(ended('unpaid'), '此前未支付成功，没有扣款'),
      ...line(openOrders.filter(isChosen), unconfirmed),
      ...line(
        openOrders.filter((order) => !isChosen(order)),
        '暂未确认是否支付成功。当前选择与该笔不同，继续将是一笔新的付款',
      ),
    ];
  }

  /** Who or what is paid; undefined until the page has something to choose from. */
  protected get paidTo(): Order['to'] | undefined {
    return this.about.to;
  }

  /** What the open orders were paid to, the newest first: a page begins with that choice. */
  protected async openReceivers(): Promise<Order['to'][]> {
    await this.opening;
    return (this.state.openOrders ?? []).map(({ to }) => to).reverse();
  }

  /** The order that paying this amount now would repeat. */
  protected openOrderOf(amountFen: number, to = this.paidTo): OpenOrder | undefined {
    return this.state.openOrders?.find((order) => order.to === to && order.amountFen === amountFen);
  }

  /** Gives the service's answer, or undefined when nothing was paid or nobody is there any more. */
  protected async pay<Request extends { amountFen: number }>(
    subtitle: string,
    request: Request,
    send: (request: Request & { payPassword: string; requestId: string }) => Promise<JsonMap>,
  ): Promise<JsonMap | undefined> {
    const { ensurePayPassword, blockIfMinorMode, orders, toast } = this.parts;
    if (this.state.isPaying) return undefined;
    // The sheet for the password may take a moment to come, and a second tap must not bring another.
    this.change({ isPaying: true });
    const { amountFen } = request;
    const to = this.paidTo ?? '';
    // What the page promised at the tap holds, whatever it hears while the password is typed.
    this.retried = this.openOrderOf(amountFen, to);
    try {
      if (await blockIfMinorMode(toast)) return undefined;
      const payPassword = await ensurePayPassword(subtitle, amountFen);
      if (payPassword === undefined || !this.isShown) return undefined;
      this.isSending = true;
      // Another tab may have lost the answer to the same payment since this page opened.
      await this.findOpenOrders();
      this.retried ??= this.openOrderOf(amountFen, to);
      const order = await orders.begin(this.retried ?? { kind: this.about.kind, to, amountFen });
      const answer = await send({ ...request, payPassword, requestId: order.requestId }).catch(
        async (error) => {
          if (isOwnRefusal(error)) await this.end(order);
          else this.hold([order]);
          throw error;
        },
      );
      await this.end(order);
      if (!this.isShown) return undefined;
      if (answer.is_repeated === true) toast('这笔款项此前已支付成功，没有重复扣款');
      return answer;
    } catch (error) {
      const isUnknown = this.isSending && !isOwnRefusal(error);
      if (this.isShown) toast(isUnknown ? `网络异常，${unconfirmed}` : errorText(error));
      return undefined;
    } finally {
      // News of an ended order must not stand beside the promise for a new one of the same amount.
      this.change({ isPaying: false, ...(this.isSending && { endedOrders: [] }) });
      if (this.isSending) this.parts.onPaid();
      this.isSending = false;
      this.retried = undefined;
    }
  }

  private async findOpenOrders(): Promise<void> {
    const { kind, to } = this.about;
    this.hold(await this.parts.orders.list(kind, to));
  }

  /** An order ends only where somebody is told of it. */
  private async askAboutOpenOrders(): Promise<void> {
    if (!this.state.openOrders?.length) return;
    const outcomeOf = await this.parts.orders.ask(this.state.openOrders);
    if (!this.isShown) return;
    for (const order of this.state.openOrders) {
      const outcome = outcomeOf(order);
      if (!outcome || order.key === this.retried?.key) continue;
      void this.end(order);
      this.change({ endedOrders: [...(this.state.endedOrders ?? []), { ...order, outcome }] });
    }
  }

  private hold(orders: readonly OpenOrder[]): void {
    this.change({ openOrders: [...this.openOrdersBut(orders), ...orders] });
  }

  private end(order: OpenOrder): Promise<void> {
    this.change({ openOrders: this.openOrdersBut([order]) });
    return this.parts.orders.end(order);
  }

  private openOrdersBut(orders: readonly OpenOrder[]): OpenOrder[] {
    return (this.state.openOrders ?? []).filter(({ key }) => !orders.some((order) => order.key === key));
  }

  private change(changes: Partial<Paying>): void {
    this.update(changes as Partial<State>);
  }
}

const unconfirmed = '暂未确认是否支付成功。可重试，不会重复扣款';
