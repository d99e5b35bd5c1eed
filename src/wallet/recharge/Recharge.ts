import { type Clock, errorText, type JsonMap, PageState, textOf, yuan } from '@/base';
import { fenOf, typeAmount } from '@/money';
import type { ImApiService } from '@/service';

interface RechargeParts {
  clock: Clock;
  api: Pick<ImApiService, 'walletRecharge' | 'walletRechargeStatus'>;
  ensurePayPassword: (subtitle: string, amountFen: number) => Promise<string | undefined>;
  blockIfMinorMode: (tell: (message: string) => void) => Promise<boolean>;
  toast: (message: string) => void;
  /** False when no app took the payment. */
  openPayment: (url: string) => Promise<boolean>;
  showQrCode: (code: string, amountFen: number) => void;
  confirmStop: () => Promise<boolean>;
  /** Closes whatever lies over the page. */
  uncover: () => void;
  close: (paid: JsonMap) => void;
}

interface Order {
  orderSn: string;
  amountFen: number;
}

interface RechargeView {
  amount: string;
  phase: 'input' | 'creating' | 'waiting' | 'success';
  /** The order that is waited for, or that was paid. */
  order: Order | undefined;
  /** The service's word of the payment. */
  paid: JsonMap | undefined;
}

const mostFen = 5_000_000;
const pollMs = 2000;
const mostPolls = 90;

/** Starts the payment app with the code that follows. */
const scanLink: string =
  import.meta.env.VITE_ALIPAY_SCAN_LINK || 'alipays://platformapi/startapp?saId=10000007&qrcode=';

/** From an amount over the payment in another app to the money in the wallet. */
export class Recharge extends PageState<RechargeView> {
  private cancelPoll = () => {};
  /** The user is asked for the password of the next order. */
  private isAsking = false;

  constructor(private readonly parts: RechargeParts) {
    super({ amount: '', phase: 'input', order: undefined, paid: undefined });
  }

  override leave(): void {
    super.leave();
    this.cancelPoll();
  }

  onKey = (key: string): void => this.setAmount(typeAmount(this.state.amount, key));
  setAmount(amount: string): void {
    if (this.state.phase === 'input') this.update({ amount });
  }

  get canSubmit(): boolean {
    return this.state.phase === 'input' && isAllowed(fenOf(this.state.amount));
  }

  async submit(): Promise<void> {
    const { ensurePayPassword, blockIfMinorMode, toast, api } = this.parts;
    const amountFen = fenOf(this.state.amount) ?? 0;
    if (this.state.phase !== 'input' || this.isAsking) return;
    if (!isAllowed(amountFen)) return toast('请输入 0.01～50000 元');
    this.isAsking = true;
    try {
      if (await blockIfMinorMode(toast)) return;
      const payPassword = await ensurePayPassword(`支付宝充值 ${yuan(amountFen)}`, amountFen);
      if (payPassword === undefined || !this.isShown) return;
      this.update({ phase: 'creating', order: undefined });
      const reply = await api.walletRecharge(amountFen, payPassword);
      if (!this.isShown) return;
      const orderSn = textOf(reply.order_sn).trim();
      if (!orderSn) throw new Error('下单失败：无订单号');
      await this.handOver(reply, amountFen);
      if (!this.isShown) return;
      const order = { orderSn, amountFen };
      this.update({ phase: 'waiting', order });
      this.watch(order);
    } catch (error) {
      if (!this.isShown) return;
      this.update({ phase: 'input' });
      toast(errorText(error));
    } finally {
      this.isAsking = false;
    }
  }

  /** Whether the back button may leave the page. */
  async mayLeave(): Promise<boolean> {
    const { phase } = this.state;
    if (phase === 'creating') this.parts.toast('正在创建订单，请稍候…');
    if (phase === 'waiting') await this.stopWaiting();
    if (phase === 'success') this.backToWallet();
    return phase === 'input';
  }

  async stopWaiting(): Promise<void> {
    const isSure = await this.parts.confirmStop();
    // The money may have come in meanwhile.
    if (!isSure || !this.isShown || this.state.phase !== 'waiting') return;
    this.cancelPoll();
    this.update({ phase: 'input', order: undefined });
  }

  backToWallet(): void {
    if (this.state.paid) this.parts.close(this.state.paid);
  }

  private async handOver(reply: JsonMap, amountFen: number): Promise<void> {
    const code = textOf(reply.qr_code).trim();
    const link = textOf(reply.alipay_jump_url).trim() || (code && scanLink + encodeURIComponent(code));
    if (!link) throw new Error('未获取到支付宝支付参数');
    const isOpen = await this.parts.openPayment(link);
    if (!isOpen && this.isShown && code) this.parts.showQrCode(code, amountFen);
  }

  /** Asks on time, whether or not the last answer has come. */
  private watch(order: Order): void {
    let polls = 0;
    const poll = () => {
      polls += 1;
      if (polls > mostPolls) {
        this.update({ phase: 'input', order: undefined });
        // Nobody watches that order any more, so its code must not stay to be paid.
        this.parts.uncover();
        return this.parts.toast('暂未检测到支付结果，请稍后在零钱明细中查看');
      }
      this.cancelPoll = this.parts.clock.after(pollMs, poll);
      void this.check(order);
    };
    this.cancelPoll();
    this.cancelPoll = this.parts.clock.after(pollMs, poll);
  }

  private async check(order: Order): Promise<void> {
    const reply = await this.parts.api.walletRechargeStatus(order.orderSn).catch((): JsonMap => ({}));
    if (textOf(reply.pay_status) !== 'paid' || !this.isShown) return;
    const { phase, order: current } = this.state;
    // A late word may still interrupt the typing, but belongs to no other order.
    const isWanted = phase === 'input' ? !this.isAsking : phase === 'waiting' && current === order;
    if (!isWanted) return;
    this.cancelPoll();
    this.update({ phase: 'success', order, paid: reply });
    this.parts.uncover();
  }
}

function isAllowed(fen = 0): boolean {
  return fen >= 1 && fen <= mostFen;
}
