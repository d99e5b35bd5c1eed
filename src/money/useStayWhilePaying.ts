import { useEffect } from 'react';
import { usePage } from '@/nav';

/** Keeps the back button from leaving a page whose payment is on its way. */
export function useStayWhilePaying(payment: { mayLeave(): boolean }): void {
  const page = usePage();
  useEffect(() => {
    page.setCloseGuard(() => payment.mayLeave());
    return () => page.setCloseGuard(null);
  }, [page, payment]);
}
