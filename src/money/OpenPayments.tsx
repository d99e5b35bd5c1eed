import { useStore, yuan } from '@/base';
import css from './OpenPayments.module.css';
import { type Paying, type PaymentParts, type PaymentState, unconfirmed } from './PaymentState';

/** Says which earlier payments may have been made or not. */
export function OpenPayments({ payment }: { payment: PaymentState<Paying, PaymentParts> }) {
  const openFen = useStore(payment, (state) => state.openFen);
  if (!openFen?.length) return null;
  return (
    <p className={css.notice} role="status">
      {openFen.map(yuan).join('、')} {unconfirmed}
    </p>
  );
}
