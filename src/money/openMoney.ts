import { intOf, type JsonMap, lineOf, systemClock, textOf, withTimeLimit } from '@/base';
import type { ChatView } from '@/bubbles';
import { nav } from '@/nav';
import { type ChatMessage, imApi } from '@/service';
import { sessionController } from '@/session';
import { redPacketClaimFlow } from './redPacket/claimFlow';
import { isOver, ownTip } from './redPacket/ownTip';

/** What the service knows now, or nothing when it doesn't say so soon: nobody waits long for a tap. */
const fresh = (answer: Promise<JsonMap>) =>
  withTimeLimit(
    systemClock,
    300,
    answer.catch((): JsonMap => ({})),
    {},
  );

export async function openRedPacket(message: ChatMessage, chat: ChatView): Promise<void> {
  const { content, msgId, fromUid } = message;
  const packetId = textOf(content.packet_id);
  if (!packetId) return;
  const isStillWanted = nav.watchTop();
  const answer = await fresh(imApi.redPacketDetail(packetId));
  if (!chat.isOpen) return;
  const read = (key: string, otherwise: number) => intOf(answer[key], intOf(content[key], otherwise));
  const status = textOf(answer.status, message.moneyStatus);
  const total = read('total', 1);
  const claimed = read('claimed', 0);
  const myClaimFen = intOf(answer.my_claim_fen, message.myClaimFen(chat.myUid));
  const isClaimed = answer.claimed_by_me === true || message.hasClaimed(chat.myUid);
  const greeting = lineOf(answer.greeting ?? content.greeting, '恭喜发财，大吉大利');
  const cover = textOf(answer.cover ?? content.cover);
  chat.patchMessage(msgId, {
    status,
    total,
    claimed,
    claimed_by_me: isClaimed,
    my_claim_fen: myClaimFen,
    claimer_uids: answer.claimer_uids ?? content.claimer_uids,
    greeting,
    cover,
  });
  if (!isStillWanted()) return;
  const packet = { packetId, greeting, cover, ...senderOf(fromUid, chat) };
  if (fromUid === chat.myUid) {
    const tip = ownTip(status, claimed, total);
    return redPacketClaimFlow.showDetail(packet, { tip });
  }
  if (isClaimed) return redPacketClaimFlow.showDetail(packet, { myClaimFen });
  if (isOver(status)) {
    const tip = status === 'claimed' ? '红包已领完' : '红包已失效';
    return redPacketClaimFlow.showDetail(packet, { tip });
  }
  const claim = await redPacketClaimFlow.showOpen(packet);
  if (!claim || !chat.isOpen) return;
  chat.patchMessage(msgId, {
    claimed_by_me: true,
    my_claim_fen: claim.amountFen,
    status: claim.status,
    claimed: Math.min(claimed + 1, total),
  });
}

function senderOf(uid: number, chat: ChatView): { senderName: string; senderAvatar: string } {
  const { target, state, isGroup, myUid } = chat;
  if (uid === myUid) {
    const { session } = sessionController.state;
    return {
      senderName: session?.nickname || session?.username || '我',
      senderAvatar: session?.avatar ?? '',
    };
  }
  const member = isGroup ? state.group.members.get(uid) : undefined;
  const avatar = isGroup ? member?.avatar : target.avatar;
  return { senderName: member?.name || target.title, senderAvatar: avatar ?? '' };
}

export async function openTransfer(message: ChatMessage, chat: ChatView): Promise<void> {
  const { content, msgId, fromUid } = message;
  const transferId = textOf(content.transfer_id);
  if (!transferId) return;
  const isStillWanted = nav.watchTop();
  const answer = await fresh(imApi.transferDetail(transferId));
  if (!chat.isOpen) return;
  const status = textOf(answer.status, message.moneyStatus);
  const amountFen = intOf(answer.amount_fen, message.moneyFen);
  const note = lineOf(answer.note ?? content.note);
  chat.patchMessage(msgId, { status, amount: amountFen, note });
  if (!isStillWanted()) return;
  const left = await nav.open('transfer', {
    transferId,
    amountFen,
    isReceiver: fromUid !== chat.myUid,
    note,
    status,
    createdAt: textOf(answer.created_at, message.createdAt),
    receivedAt: status === 'received' ? textOf(answer.updated_at) : '',
  });
  // A page that learned nothing new may be behind the chat, which has heard of the answer meanwhile.
  if (left && left !== status && chat.isOpen) chat.patchMessage(msgId, { status: left });
}
