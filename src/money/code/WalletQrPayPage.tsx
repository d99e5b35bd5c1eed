import { usePageState, useStore, yuan } from '@/base';
import { type ParamsOf, usePage } from '@/nav';
import { vibration } from '@/platform';
import { imApi } from '@/service';
import { Button, CheckIcon, Page, VemoAvatar, VemoToast } from '@/ui';
import { paymentParts } from '..';
import { AmountRow } from '../amount/AmountRow';
import { fenOf } from '../amount/amountText';
import { DigitKeypad } from '../amount/DigitKeypad';
import { OpenPayments } from '../OpenPayments';
import pay from '../pay.module.css';
import { useStayWhilePaying } from '../useStayWhilePaying';
import { QrPayState } from './QrPayState';
import css from './WalletQrPayPage.module.css';

/** Pays somebody whose code was scanned. */
export default function WalletQrPayPage(payee: ParamsOf<'wallet-qr-pay'>) {
  const page = usePage<boolean>();
  const payment = usePageState(
    () =>
      new QrPayState(
        { ...paymentParts, toast: (message) => VemoToast.show(message), qrPay: imApi.qrPay },
        payee,
      ),
  );
  useStayWhilePaying(payment);
  const { amount, isPaying, isDone } = useStore(payment, (state) => state);
  const { name, avatar, accountId, amountFen } = payee;
  const fen = fenOf(amount) ?? 0;
  const isFixed = amountFen > 0;

  if (isDone)
    return (
      <Page hasAppBar={false} background="var(--vemo-cell-bg)" bodyClassName={css.done}>
        <span className={css.mark}>
          <CheckIcon size={44} />
        </span>
        <h1>支付成功</h1>
        <p>已付款给 {name}</p>
        <strong>{yuan(fen)}</strong>
        <Button className={css.pay} onClick={() => page.close(true)}>
          完成
        </Button>
      </Page>
    );
  const onKey = (key: string) => {
    vibration.vibrate(5);
    payment.onKey(key);
  };
  return (
    <Page title="付款" bodyClassName={pay.body}>
      <div className={pay.person}>
        <div>
          <h2>付款给 {name}</h2>
          {accountId && <p>澜朵号: {accountId}</p>}
        </div>
        <VemoAvatar name={name} avatar={avatar} size={48} />
      </div>
      <div className={pay.card}>
        <OpenPayments payment={payment} />
        <p className={pay.label}>付款金额</p>
        <AmountRow amount={amount} hasCaret={!amount} />
        {isFixed && <p className={css.fixed}>收款方已设定金额</p>}
        <Button
          className={css.pay}
          isBusy={isPaying}
          disabled={fen < 1}
          onClick={() => void payment.submit()}
        >
          付款
        </Button>
      </div>
      {!isFixed && <DigitKeypad hasPoint onKey={onKey} />}
    </Page>
  );
}
