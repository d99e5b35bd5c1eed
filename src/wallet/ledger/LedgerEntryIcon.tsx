import { intOf, lineOf, textOf } from '@/base';
import { GiftIcon, VemoAvatar, WalletIcon } from '@/ui';
import css from './LedgerEntryIcon.module.css';
import type { LedgerEntry } from './WalletLedgerCache';
import { WalletRechargeIcon, WalletWithdrawIcon } from './walletIcons';

/** Whom or what an entry of the bill is about. Small ones have corners. */
export function LedgerEntryIcon({
  entry,
  size,
  round = size > 28,
}: {
  entry: LedgerEntry;
  size: number;
  round?: boolean;
}) {
  const kind = textOf(entry.icon, 'default');
  const isPacket = kind === 'red_packet';
  const name = lineOf(entry.peer_name);
  const avatar = textOf(entry.peer_avatar);
  const hasPeer = intOf(entry.peer_uid) > 0 || name || avatar;
  if ((isPacket || kind === 'transfer') && hasPeer)
    return <VemoAvatar name={name || (isPacket ? '红包' : '转')} avatar={avatar} size={size} round={round} />;
  if (kind === 'recharge') return <WalletRechargeIcon size={size} />;
  if (kind === 'withdraw') return <WalletWithdrawIcon size={size} />;
  const Icon = isPacket ? GiftIcon : WalletIcon;
  return (
    <span className={isPacket ? css.packet : css.other} style={{ width: size, height: size }}>
      <Icon size={size / 2} />
    </span>
  );
}
