import { VemoToast } from '@/ui';
import { ensurePayPassword } from '.';

/** What every page that pays works with. */
export const paymentParts = {
  ensurePayPassword,
  toast: (message: string) => VemoToast.show(message, 4000),
};
