import { errorText, PageState } from '@/base';
import { ApiException } from '@/service';

export interface PaymentParts {
  /** Asks for the pay password. Undefined when the user left. */
  ensurePayPassword: (subtitle: string, amountFen: number) => Promise<string | undefined>;
  toast: (message: string) => void;
}

interface Paying {
  /** From the tap until the outcome is known. */
  isPaying: boolean;
}

/** A page that pays. It asks for one payment at a time. */
export abstract class PaymentState<
  State extends Paying,
  Parts extends PaymentParts,
> extends PageState<State> {
  /** By what is paid: asked for again, perhaps because the answer was lost, it is the same payment. */
  private readonly requestIds = new Map<string, string>();
  private isSending = false;

  constructor(
    protected readonly parts: Parts,
    state: State,
  ) {
    super(state);
  }

  /** Who left while the money goes would think that it stays, and pay again. */
  mayLeave(): boolean {
    if (this.isSending) this.parts.toast('正在支付，请稍候…');
    return !this.isSending;
  }

  /** Gives the service's answer, or undefined when nothing was paid or nobody is there any more. */
  protected async pay<Order extends { amountFen: number }, Answer>(
    subtitle: string,
    order: Order,
    send: (order: Order & { payPassword: string; requestId: string }) => Promise<Answer>,
  ): Promise<Answer | undefined> {
    if (this.state.isPaying) return undefined;
    // The sheet for the password may take a moment to come, and a second tap must not bring another.
    this.update({ isPaying: true } as Partial<State>);
    try {
      const payPassword = await this.parts.ensurePayPassword(subtitle, order.amountFen);
      if (payPassword === undefined || !this.isShown) return undefined;
      this.isSending = true;
      const answer = await send({ ...order, payPassword, requestId: this.idFor(order) });
      return this.isShown ? answer : undefined;
    } catch (error) {
      if (this.isShown) this.parts.toast(failureOf(error));
      return undefined;
    } finally {
      this.isSending = false;
      this.update({ isPaying: false } as Partial<State>);
    }
  }

  private idFor(order: object): string {
    const text = JSON.stringify(order);
    const id = this.requestIds.get(text) ?? crypto.getRandomValues(new Uint32Array(4)).join('-');
    this.requestIds.set(text, id);
    return id;
  }
}

/** Without an answer nobody knows whether the money has gone. */
function failureOf(error: unknown): string {
  const isUnknown = error instanceof ApiException && error.code === -1;
  return isUnknown ? '网络异常，暂未确认是否支付成功。可重试，不会重复扣款' : errorText(error);
}
