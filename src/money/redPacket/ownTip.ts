export const isOver = (status: string) => ['claimed', 'expired', 'refunded'].includes(status);

/** What its sender is told of a red packet. */
export function ownTip(status: string, claimed: number, total: number): string {
  if (status === 'claimed') return '红包已被领完';
  if (isOver(status)) return '红包已失效';
  return total < 2 ? '等待对方领取' : `已领取 ${claimed}/${total}`;
}
