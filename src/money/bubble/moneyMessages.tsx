import { intOf, lineOf, textOf, yuan } from '@/base';
import type { BubbleProps } from '@/bubbles';
import type { ChatMessage } from '@/service';
import { RedPacketBubble, TransferBubble } from './MoneyBubbles';

export function redPacketStatus(message: ChatMessage, isMine: boolean, viewerUid: number): string {
  const { content, moneyStatus } = message;
  if (['expired', 'refunded'].includes(moneyStatus)) return '已过期';
  if (moneyStatus === 'claimed' && isMine) return '已被领完';
  if (message.hasClaimed(viewerUid)) {
    const fen = message.myClaimFen(viewerUid);
    return fen > 0 ? `已领取 ${yuan(fen)}` : '已领取';
  }
  if (moneyStatus === 'claimed') return '已领完';
  if (!isMine) return '领取红包';
  const total = intOf(content.total, 1);
  return total < 2 ? '' : `已领取 ${intOf(content.claimed)}/${total}`;
}

export function transferStatus({ content, moneyStatus }: ChatMessage, isMine: boolean): string {
  if (moneyStatus === 'received') return isMine ? '已被接收' : '已收款';
  if (['refunded', 'expired'].includes(moneyStatus)) return '已退还';
  return lineOf(content.note) || (isMine ? '待对方收款' : '请收款');
}

export function RedPacket({ message, isMine, viewerUid }: BubbleProps) {
  const { content, moneyStatus } = message;
  return (
    <RedPacketBubble
      greeting={lineOf(content.greeting)}
      statusText={redPacketStatus(message, isMine, viewerUid)}
      coverText={textOf(content.cover)}
      opened={['claimed', 'expired', 'refunded'].includes(moneyStatus) || message.hasClaimed(viewerUid)}
      outgoing={isMine}
    />
  );
}

export function Transfer({ message, isMine }: BubbleProps) {
  return (
    <TransferBubble
      amountFen={message.moneyFen}
      statusText={transferStatus(message, isMine)}
      opened={['received', 'refunded', 'expired'].includes(message.moneyStatus)}
      outgoing={isMine}
    />
  );
}
