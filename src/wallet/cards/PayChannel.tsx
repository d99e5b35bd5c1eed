import { AlipayPayAvatar } from './AlipayPayAvatar';
import { BankLogo } from './BankLogo';

/** Where money comes from or goes to: a bank card, or another way to pay. */
export interface PayChannel {
  readonly id: string;
  readonly name: string;
  /** Of a card's number. */
  readonly last4: string;
  readonly bankCode: string;
  readonly bankName: string;
}

export const alipay: PayChannel = { id: 'alipay', name: '支付宝', last4: '', bankCode: '', bankName: '' };

export function PayChannelIcon({ channel, size }: { channel: PayChannel; size: number }) {
  if (channel.id === alipay.id) return <AlipayPayAvatar size={size} />;
  return <BankLogo bankCode={channel.bankCode} bankName={channel.bankName} size={size} />;
}
