/*
 * Shows the recharge page in one of three views, picked by the phase of a Recharge object that
 * holds the amount, the order and the polling. The page supplies that object with the real clock,
 * service, dialogs and navigation, and the views only read its state and call its methods. Moving
 * from one view to the next thus happens by a state change, not by navigation.
 */
import { useEffect } from 'react';
import { intOf, type JsonMap, plainYuan, systemClock, usePageState, useStore, yuan } from '@/base';
import { AmountRow, fenOf, MoneyAmountKeypad, paymentParts } from '@/money';
import { nav, usePage } from '@/nav';
import { otherApps } from '@/platform';
import { imApi } from '@/service';
import { Button, CheckIcon, CloseButton, Page, Spinner, showVemoConfirmDialog } from '@/ui';
import { Cover } from '../Cover';
import { alipay, PayChannelIcon } from '../cards/PayChannel';
import css from '../moneyPages.module.css';
import { Recharge } from './Recharge';
import { showQrCode } from './showQrCode';

/**
 * The answer is only the user's wish: the payment may succeed while this dialog is open, so
 * stopWaiting checks the phase again afterwards.
 */
const confirmStop = () =>
  showVemoConfirmDialog({
    title: '取消等待',
    message: '支付可能仍在进行中。取消后请自行在零钱明细中确认是否到账。',
    cancelLabel: '继续等待',
    confirmLabel: '取消等待',
  });

export default function WalletRechargePage() {
  const page = usePage<JsonMap>();
  const recharge = usePageState(
    () =>
      new Recharge({
        ...paymentParts,
        clock: systemClock,
        api: imApi,
        openPayment: (url) => otherApps.openPayment(url),
        showQrCode,
        confirmStop,
        uncover: () => void nav.reveal('wallet-recharge', () => true),
        close: page.close,
      }),
  );
  // While typing, the guard lets the page go at once. In the other phases mayLeave answers no and
  // acts instead: it shows a message while creating, asks while waiting, and closes with the reply
  // after success. The guard is taken off on unmount.
  useEffect(() => {
    page.setCloseGuard(() => recharge.state.phase === 'input' || recharge.mayLeave());
    return () => page.setCloseGuard(null);
  }, [page, recharge]);
  // Selects the phase alone, as the amount and the order are read by the views themselves.
  const phase = useStore(recharge, (state) => state.phase);
  if (phase === 'waiting') return <Waiting recharge={recharge} />;
  if (phase === 'success') return <Success recharge={recharge} />;
  return <Input recharge={recharge} />;
}

/**
 * Serves both typing and creating, so the amount stays in sight under the cover while the order is
 * made.
 */
function Input({ recharge }: { recharge: Recharge }) {
  const page = usePage();
  // Subscribes to the whole state because canSubmit is a getter worked out from amount and phase,
  // and is only read again on a render.
  const { amount, phase } = useStore(recharge, (state) => state);
  const isBusy = phase === 'creating';
  // Quick amounts are compared in fen, so a typed "50." marks the 50 button too, both being 5000.
  return (
    <Page
      title="充值"
      leading={<CloseButton size={22} onClick={page.back} />}
      bodyClassName={css.body}
      footer={
        <div className={css.keys}>
          <MoneyAmountKeypad
            onKey={recharge.onKey}
            onSubmit={() => void recharge.submit()}
            canSubmit={recharge.canSubmit}
            isBusy={isBusy}
            submitLabel="充值"
          />
        </div>
      }
    >
      <div className={`${css.card} ${css.line}`}>
        充值方式
        <span>
          <PayChannelIcon channel={alipay} size={24} />
          {alipay.name}
        </span>
      </div>
      <section className={css.card}>
        <h2>充值金额</h2>
        <AmountRow amount={amount} />
        <hr />
        <div className={css.amounts}>
          {[50, 100, 200, 500, 1000].map((quick) => (
            <button
              key={quick}
              type="button"
              aria-pressed={fenOf(amount) === quick * 100}
              onClick={() => recharge.setAmount(String(quick))}
            >
              {quick}元
            </button>
          ))}
        </div>
      </section>
      {isBusy && <Cover />}
    </Page>
  );
}

/**
 * The order is set and removed in the same update as the waiting phase, so the empty case has
 * nothing to show.
 */
function Waiting({ recharge }: { recharge: Recharge }) {
  const page = usePage();
  const order = useStore(recharge, (state) => state.order);
  if (!order) return null;
  const { orderSn, amountFen } = order;
  // The back button and the text button both end in stopWaiting, the former by way of the close
  // guard. An order number of 25 characters is shown as its first 20 and an ellipsis.
  return (
    <Page
      title="充值"
      leading={<CloseButton size={22} onClick={page.back} />}
      bodyClassName={css.result}
      footer={
        <div className={css.finish}>
          <Button look="text" onClick={() => void recharge.stopWaiting()}>
            取消等待
          </Button>
        </div>
      }
    >
      <Spinner size={44} />
      <h2>等待支付确认</h2>
      <strong>{yuan(amountFen)}</strong>
      <p>
        请在支付宝中完成支付
        <br />
        支付成功后将自动到账
      </p>
      <small>订单号 {orderSn.length > 20 ? `${orderSn.slice(0, 20)}…` : orderSn}</small>
    </Page>
  );
}

/**
 * The amount comes from the paid order, since the typed one may have changed before a late answer
 * arrived. There is no close button; the footer's button closes the page with the service's reply.
 */
function Success({ recharge }: { recharge: Recharge }) {
  const { order, paid } = useStore(recharge, (state) => state);
  return (
    <Page
      title="充值"
      leading={null}
      bodyClassName={css.result}
      footer={
        <div className={css.finish}>
          <Button onClick={() => recharge.backToWallet()}>返回钱包</Button>
        </div>
      }
    >
      <span className={css.badge}>
        <CheckIcon size={36} />
      </span>
      <h2>充值完成</h2>
      <strong>{yuan(order?.amountFen ?? 0)}</strong>
      <p>充值成功，零钱已到账</p>
      <div className={`${css.card} ${css.channel}`}>
        <PayChannelIcon channel={alipay} size={32} />
        <span>
          充值方式：{alipay.name}
          <small>当前零钱余额 ¥{plainYuan(intOf(paid?.balance_fen))}</small>
        </span>
      </div>
    </Page>
  );
}
