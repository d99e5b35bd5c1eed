import { errorText, intOf, type JsonMap, PageState, parseTime, textOf, twoDigits } from '@/base';
import type { ParamsOf } from '@/nav';

interface Transfer {
  status: string;
  amountFen: number;
  note: string;
  /** As the service writes them. */
  transferTime: string;
  receiveTime: string;
  isBusy: boolean;
  /** Until the service has answered for the first time. */
  isLoading: boolean;
}

interface TransferReceiveParts {
  now: () => number;
  transferDetail: (transferId: string) => Promise<JsonMap>;
  receiveTransfer: (transferId: string) => Promise<unknown>;
  refundTransfer: (transferId: string) => Promise<unknown>;
  /** Calls back whenever the transfer has changed, until the result is called. */
  follow: (onNews: () => void) => () => void;
  confirmRefund: () => Promise<boolean>;
  toast: (message: string) => void;
}

export class TransferReceiveState extends PageState<Transfer> {
  private stopFollowing = (): void => {};

  constructor(
    private readonly parts: TransferReceiveParts,
    private readonly transfer: ParamsOf<'transfer'>,
  ) {
    const { status, amountFen, note, createdAt, receivedAt } = transfer;
    super({
      status,
      amountFen,
      note,
      transferTime: createdAt,
      receiveTime: receivedAt,
      isBusy: false,
      isLoading: true,
    });
  }

  override enter(): void {
    super.enter();
    void this.refresh();
    this.stopFollowing = this.parts.follow(() => void this.refresh());
  }

  override leave(): void {
    super.leave();
    this.stopFollowing();
  }

  receive(): Promise<void> {
    const { receiveTransfer, now, toast } = this.parts;
    return this.run(async () => {
      try {
        await receiveTransfer(this.transfer.transferId);
        this.update({ status: 'received', receiveTime: new Date(now()).toISOString() });
      } catch (error) {
        const message = errorText(error);
        if (/过期|退还|失效/.test(message)) this.update({ status: 'refunded' });
        else if (/已处理|已收款/.test(message)) await this.refresh();
        if (this.isShown) toast(message);
      }
    });
  }

  async refund(): Promise<void> {
    const { confirmRefund, refundTransfer, toast } = this.parts;
    if (this.state.isBusy || !(await confirmRefund())) return;
    await this.run(async () => {
      try {
        await refundTransfer(this.transfer.transferId);
        this.update({ status: 'refunded' });
        if (this.isShown) toast('已退还');
      } catch (error) {
        const message = errorText(error);
        if (/已处理|过期/.test(message)) await this.refresh();
        if (this.isShown) toast(message);
      }
    });
  }

  private async run(work: () => Promise<void>): Promise<void> {
    if (this.state.isBusy || !this.isShown) return;
    this.update({ isBusy: true });
    await work();
    this.update({ isBusy: false });
  }

  /** Without an answer the page keeps what the chat knew. */
  private async refresh(): Promise<void> {
    const answer = await this.parts.transferDetail(this.transfer.transferId).catch((): JsonMap => ({}));
    const { state } = this;
    // An answer that was overtaken may say that it still waits.
    const isOver = ['received', 'refunded', 'expired'].includes(state.status);
    const status = isOver && answer.status === 'pending' ? state.status : textOf(answer.status, state.status);
    this.update({
      status,
      amountFen: intOf(answer.amount_fen, state.amountFen),
      note: textOf(answer.note, state.note),
      transferTime: textOf(answer.created_at, state.transferTime),
      receiveTime: status === 'received' ? textOf(answer.updated_at, state.receiveTime) : state.receiveTime,
      isLoading: false,
    });
  }
}

/** Such as 2024年05月06日 12:03:02 by the device's clock. What is no time stays as it is, in plain form. */
export function formatTransferTime(text: string): string {
  const [plain = ''] = text.replace('T', ' ').replaceAll('Z', '').split('.');
  const ms = parseTime(text) ?? parseTime(plain);
  if (ms === undefined) return plain;
  const time = new Date(ms);
  const date = `${time.getFullYear()}年${twoDigits(time.getMonth() + 1)}月${twoDigits(time.getDate())}日`;
  return `${date} ${[time.getHours(), time.getMinutes(), time.getSeconds()].map(twoDigits).join(':')}`;
}
