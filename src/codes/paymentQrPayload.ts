import { intOf } from '@/base';
import { buildAppLink, leadsTo, parseAppLink, valueIn } from './AppLink';

export interface PaymentQrPayload {
  /** Who is to be paid. */
  uid: number;
  /** 0 when the payer chooses the amount. */
  fen: number;
  /** As the code has it, and so no proof of anything. */
  name: string;
}

/** The code by which others pay the user. Without an amount the payer chooses it. */
export function buildPaymentQrPayload(uid: number, name = '', fen = 0): string {
  return buildAppLink('pay', { id: String(uid), fen: fen > 0 ? String(fen) : '', name: name.trim() });
}

export function parsePaymentQrPayload(text: string): PaymentQrPayload | undefined {
  const link = parseAppLink(text);
  if (!link || !leadsTo(link, 'pay')) return undefined;
  const uid = intOf(valueIn(link, 'id', 'uid'));
  if (uid < 1) return undefined;
  return { uid, fen: Math.max(0, intOf(valueIn(link, 'fen', 'amount'))), name: valueIn(link, 'name') ?? '' };
}
