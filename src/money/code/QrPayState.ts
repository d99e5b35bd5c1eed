import { plainYuan, yuan } from '@/base';
import type { ImApiService } from '@/service';
import { fenOf, typeAmount } from '../amount/amountText';
import { type Paying, type PaymentParts, PaymentState } from '../PaymentState';

interface QrPay extends Paying {
  amount: string;
  isDone: boolean;
}

interface QrPayParts extends PaymentParts {
  qrPay: ImApiService['qrPay'];
}

interface Payee {
  payeeUid: number;
  name: string;
  /** Fixed by the code, or 0 for an amount of the payer's choice. */
  amountFen: number;
}

const mostFen = 2_000_000;

export class QrPayState extends PaymentState<QrPay, QrPayParts> {
  constructor(
    parts: QrPayParts,
    private readonly payee: Payee,
  ) {
    const amount = payee.amountFen > 0 ? plainYuan(payee.amountFen) : '';
    super(parts, { amount, isPaying: false, isDone: false }, { kind: 'qr_pay', to: payee.payeeUid });
  }

  onKey = (key: string): void => {
    const { amount, isPaying, isDone } = this.state;
    if (!isPaying && !isDone && this.payee.amountFen < 1) this.update({ amount: typeAmount(amount, key) });
  };

  async submit(): Promise<void> {
    const { payeeUid, name, amountFen: fixedFen } = this.payee;
    const { toast, qrPay } = this.parts;
    const amountFen = fenOf(this.state.amount) ?? 0;
    if (amountFen < 1) return toast('请输入付款金额');
    if (amountFen > mostFen) return toast('单笔不能超过 20000 元');
    if (fixedFen > 0 && amountFen !== fixedFen) return toast('金额与收款码不一致');
    const subtitle = `付款给 ${name} ${yuan(amountFen)}`;
    const answer = await this.pay(subtitle, { payeeUid, amountFen }, ({ payPassword, requestId }) =>
      qrPay(payeeUid, amountFen, payPassword, requestId),
    );
    if (answer) this.update({ isDone: true });
  }
}
