import { useStore } from '@/base';
import css from './OpenPayments.module.css';
import type { Paying, PaymentParts, PaymentState } from './PaymentState';

/** Says what is known of earlier payments that got no answer. */
export function OpenPayments({ payment }: { payment: PaymentState<Paying, PaymentParts> }) {
  useStore(payment, (state) => state);
  return payment.notices.map((notice) => (
    <p key={notice} className={css.notice} role="status">
      {notice}
    </p>
  ));
}
