import { firstOf, intOf, lineOf, parseServiceTime, plainYuan, textOf } from '@/base';
import type { LedgerEntry } from './WalletLedgerCache';

/** Fen; below 0 when the money left. */
export const deltaOf = (entry: LedgerEntry): number => intOf(entry.delta_fen);

/** Such as "transfer_send" or "recharge". */
export const bizTypeOf = (entry: LedgerEntry): string => textOf(entry.biz_type);

/** Epoch milliseconds, or none when nobody can tell. */
export const createdAtOf = (entry: LedgerEntry): number | undefined =>
  parseServiceTime(textOf(entry.created_at));

const kindNames: Readonly<Record<string, string>> = {
  recharge: '零钱充值',
  withdraw: '零钱提现',
  withdraw_refund: '提现失败退回',
  qr_pay: '扫码付款',
  qr_receive: '二维码收款',
  vip: '开通会员',
  invite_reward: '邀请奖励',
};

/** What people call a kind of movement. The service's codes are no words. */
export function kindNameOf(entry: LedgerEntry): string {
  const type = bizTypeOf(entry);
  if (Object.hasOwn(kindNames, type)) return kindNames[type]!;
  return /^[\w-]*$/.test(type) ? '交易' : type;
}

const redPacketTitle = '帕言红包';

export function titleOf(entry: LedgerEntry): string {
  const title = lineOf(firstOf(entry, 'title', 'remark') ?? kindNameOf(entry)).trim();
  if (title === redPacketTitle) return '红包';
  return title.startsWith(`${redPacketTitle}-`) ? title.slice(redPacketTitle.length + 1) : title;
}

/** As in "+12.50"; nothing at all counts as income. */
export const signedYuan = (fen: number): string => `${fen < 0 ? '-' : '+'}${plainYuan(Math.abs(fen))}`;
