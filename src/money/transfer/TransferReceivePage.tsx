import { useEffect } from 'react';
import { longToastMs, plainYuan, systemClock, usePageState, useStore } from '@/base';
import { nav, type ParamsOf, usePage } from '@/nav';
import { imApi } from '@/service';
import {
  Button,
  CheckIcon,
  ClockIcon,
  Page,
  Spinner,
  showVemoConfirmDialog,
  UndoIcon,
  VemoToast,
} from '@/ui';
import { followMoney } from '../followMoney';
import css from './TransferReceivePage.module.css';
import { formatTransferTime, TransferReceiveState } from './TransferReceiveState';

/** One transfer, as either side sees it. */
export default function TransferReceivePage(given: ParamsOf<'transfer'>) {
  const page = usePage<string>();
  const transfer = usePageState(
    () =>
      new TransferReceiveState(
        {
          now: () => systemClock.now(),
          transferDetail: imApi.transferDetail,
          receiveTransfer: imApi.receiveTransfer,
          refundTransfer: imApi.refundTransfer,
          follow: (onNews) => followMoney('transfer_id', given.transferId, onNews),
          confirmRefund: () =>
            showVemoConfirmDialog({
              title: '退还转账',
              message: '确定将这笔转账退还给对方？',
              confirmLabel: '退还',
            }),
          toast: (message) => VemoToast.show(message, longToastMs),
        },
        given,
      ),
  );
  useEffect(() => {
    // The chat learns the status however the page is left.
    page.setCloseGuard(() => {
      page.close(transfer.state.status);
      return false;
    });
  }, [page, transfer]);

  const { status, amountFen, note, transferTime, receiveTime, isBusy, isLoading } = useStore(
    transfer,
    (state) => state,
  );
  if (isLoading)
    return (
      <Page background="var(--vemo-cell-bg)" bodyClassName={css.loading}>
        <Spinner color="var(--vemo-brand)" />
      </Page>
    );

  const { isReceiver } = given;
  const isWaitingForMe = isReceiver && status === 'pending';
  const timeOf = (text: string) => formatTransferTime(text || new Date(systemClock.now()).toISOString());
  return (
    <Page
      bodyClassName={css.body}
      footer={
        <div className={css.footer}>
          {isWaitingForMe ? (
            <>
              <Button className={css.receive} isBusy={isBusy} onClick={() => void transfer.receive()}>
                收款
              </Button>
              <p>
                1天内未确认，将退还给对方。
                <button
                  type="button"
                  className={css.refund}
                  disabled={isBusy}
                  onClick={() => void transfer.refund()}
                >
                  退还
                </button>
              </p>
            </>
          ) : (
            <button type="button" className={css.bills} onClick={() => void nav.open('wallet-bills')}>
              账单详情
            </button>
          )}
        </div>
      }
    >
      <Badge status={status} />
      <h1 className={css.status}>{statusLine(status, isReceiver)}</h1>
      <p className={css.amount} data-testid="amount">
        <small>¥&nbsp;</small>
        {plainYuan(amountFen)}
      </p>
      {note && <p className={css.note}>{note}</p>}
      <dl className={css.times}>
        <dt>转账时间</dt>
        <dd>{timeOf(transferTime)}</dd>
        {status === 'received' && (
          <>
            <dt>收款时间</dt>
            <dd>{timeOf(receiveTime)}</dd>
          </>
        )}
      </dl>
    </Page>
  );
}

const isReturned = (status: string) => status === 'refunded' || status === 'expired';

function Badge({ status }: { status: string }) {
  if (status === 'received')
    return (
      <span className={`${css.badge} ${css.received}`}>
        <CheckIcon size={40} />
      </span>
    );
  if (isReturned(status))
    return (
      <span className={`${css.badge} ${css.returned}`}>
        <UndoIcon size={34} />
      </span>
    );
  return (
    <span className={`${css.badge} ${css.waiting}`}>
      <ClockIcon size={36} />
    </span>
  );
}

function statusLine(status: string, isReceiver: boolean): string {
  if (status === 'received') return isReceiver ? '你已收款，资金已存入零钱' : '对方已收款';
  if (isReturned(status)) return '已退还';
  return isReceiver ? '待你收款' : '待对方收款';
}
