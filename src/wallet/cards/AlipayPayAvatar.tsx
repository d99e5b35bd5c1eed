/*
 * Draws a wallet icon at 56 percent of its box: 28 pixels for a size of 50.
 */
import { WalletIcon } from '@/ui';
import css from './BankLogo.module.css';

export function AlipayPayAvatar({ size }: { size: number }) {
  return (
    <span className={css.alipay} style={{ width: size, height: size }}>
      <WalletIcon size={size * 0.56} />
    </span>
  );
}
