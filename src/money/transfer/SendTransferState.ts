/*
 * Builds up a transfer's amount key by key and, on submit, checks it and pays through
 * PaymentState, closing the page once there is an answer.
 */
import { type JsonMap, yuan } from '@/base';
import type { ImApiService } from '@/service';
import { fenOf, typeAmount } from '../amount/amountText';
import { type Paying, type PaymentParts, PaymentState } from '../PaymentState';

interface TransferForm extends Paying {
  amount: string;
  note: string;
}

interface SendTransferParts extends PaymentParts {
  sendTransfer: ImApiService['sendTransfer'];
  close: (answer: JsonMap) => void;
}

/**
 * In fen, so 20000 yuan; the toast in submit repeats the figure.
 */
const mostFen = 2_000_000;

export class SendTransferState extends PaymentState<TransferForm, SendTransferParts> {
  constructor(
    parts: SendTransferParts,
    private readonly receiver: { peerUid: number; name: string },
  ) {
    super(parts, { amount: '', note: '', isPaying: false }, { kind: 'transfer', to: receiver.peerUid });
  }

  onKey = (key: string): void => {
    // Keys are ignored during a payment, so the amount shown stays the one being paid.
    if (!this.state.isPaying) this.update({ amount: typeAmount(this.state.amount, key) });
  };
  setNote = (note: string): void => this.update({ note });

  async submit(): Promise<void> {
    const { amount, note } = this.state;
    const { peerUid, name } = this.receiver;
    const { toast, sendTransfer, close } = this.parts;
    // An amount that cannot be read counts as 0 and gets the same toast as an empty one.
    const amountFen = fenOf(amount) ?? 0;
    if (amountFen < 1) return toast('请输入转账金额');
    if (amountFen > mostFen) return toast('单笔转账不能超过 20000 元');
    const subtitle = `转账给 ${name} ${yuan(amountFen)}`;
    const answer = await this.pay(subtitle, { peerUid, amountFen, note }, sendTransfer);
    // Without an answer the page stays open with the amount and note as they were.
    if (answer) close(answer);
  }
}
