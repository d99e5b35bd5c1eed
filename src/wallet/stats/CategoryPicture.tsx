/*
 * Picks the picture for a category of the wallet's statistics: a finished icon, or a symbol set on
 * a disc.
 */
import { BankCardIcon, RedPacketIcon, TransferIcon } from '@/ui';
import { WalletRechargeIcon, WalletWithdrawIcon } from '../ledger/walletIcons';
import css from './CategoryPicture.module.css';
import { type Category, categories } from './stats';

export function CategoryPicture({ category }: { category: Category }) {
  if (category === 'recharge') return <WalletRechargeIcon size={36} />;
  if (category === 'withdraw') return <WalletWithdrawIcon size={36} />;
  // Stands on a pale ground from the style sheet and doesn't use the category's colour.
  if (category === 'consume')
    return (
      <span className={css.pale}>
        <BankCardIcon size={18} />
      </span>
    );
  // Whatever isn't a transfer gets the red packet here, so a category added later needs its own
  // case above.
  const Icon = category === 'transfer' ? TransferIcon : RedPacketIcon;
  return (
    <span className={css.disc} style={{ background: categories[category].color }}>
      <Icon size={20} />
    </span>
  );
}
