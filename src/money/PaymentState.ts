import { errorText, type JsonMap, PageState } from '@/base';
import { ApiException } from '@/service';
import type { OpenOrders, Order } from './OpenOrders';

export interface PaymentParts {
  /** Asks for the pay password. Undefined when the user left. */
  ensurePayPassword: (subtitle: string, amountFen: number) => Promise<string | undefined>;
  /** True when the account may not pay; `tell` says so. */
  blockIfMinorMode: (tell: (message: string) => void) => Promise<boolean>;
  orders: Pick<OpenOrders, 'amountsOf' | 'begin'>;
  toast: (message: string) => void;
}

export interface Paying {
  /** From the tap until the outcome is known. */
  isPaying: boolean;
  /** Earlier payments of this kind, here or before a restart, of which nobody knows whether they were made. */
  openFen?: readonly number[];
}

/** A page that pays. It asks for one payment at a time. */
export abstract class PaymentState<
  State extends Paying,
  Parts extends PaymentParts,
> extends PageState<State> {
  private isSending = false;

  /** `to` is missing where the user chooses on the page what is paid. */
  constructor(
    protected readonly parts: Parts,
    state: State,
    private readonly about: Pick<Order, 'kind'> & Partial<Pick<Order, 'to'>>,
  ) {
    super(state);
  }

  override enter(): void {
    super.enter();
    void this.findOpenOrders();
  }

  /** Who left while the money goes would think that it stays, and pay again. */
  mayLeave(): boolean {
    if (this.isSending) this.parts.toast('正在支付，请稍候…');
    return !this.isSending;
  }

  /** Gives the service's answer, or undefined when nothing was paid or nobody is there any more. */
  protected async pay<Request extends { amountFen: number }>(
    subtitle: string,
    request: Request,
    send: (request: Request & { payPassword: string; requestId: string }) => Promise<JsonMap>,
    to = this.about.to ?? '',
  ): Promise<JsonMap | undefined> {
    const { ensurePayPassword, blockIfMinorMode, orders, toast } = this.parts;
    if (this.state.isPaying) return undefined;
    // The sheet for the password may take a moment to come, and a second tap must not bring another.
    this.update({ isPaying: true } as Partial<State>);
    const { amountFen } = request;
    try {
      if (await blockIfMinorMode(toast)) return undefined;
      const payPassword = await ensurePayPassword(subtitle, amountFen);
      if (payPassword === undefined || !this.isShown) return undefined;
      this.isSending = true;
      const { requestId, end } = await orders.begin({ kind: this.about.kind, to, amountFen });
      const answer = await send({ ...request, payPassword, requestId }).catch(async (error) => {
        if (isAnswer(error)) await end();
        throw error;
      });
      await end();
      if (!this.isShown) return undefined;
      if (answer.is_repeated === true) toast('这笔款项此前已支付成功，没有重复扣款');
      return answer;
    } catch (error) {
      const isUnknown = this.isSending && !isAnswer(error);
      if (this.isShown) toast(isUnknown ? `网络异常，${unconfirmed}` : errorText(error));
      return undefined;
    } finally {
      this.isSending = false;
      this.update({ isPaying: false } as Partial<State>);
      void this.findOpenOrders();
    }
  }

  private async findOpenOrders(): Promise<void> {
    const { kind, to } = this.about;
    const openFen = await this.parts.orders.amountsOf(kind, to);
    this.update({ openFen } as unknown as Partial<State>);
  }
}

export const unconfirmed = '暂未确认是否支付成功。可重试，不会重复扣款';

/** Without the service's word nobody knows whether it has done what it was asked for, and the money has gone. */
export function isAnswer(error: unknown): boolean {
  return error instanceof ApiException && error.code !== -1 && error.code !== 500 && !error.isTokenRefused;
}
