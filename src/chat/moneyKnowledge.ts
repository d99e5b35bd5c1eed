import { intOf, type JsonMap, textOf } from '@/base';
import type { ChatMessage } from '@/service';

/** Marks a red packet out of which the user has taken something. */
export function withMyClaim(message: ChatMessage, uid: number): ChatMessage {
  if (!message.isRedPacket || !message.hasClaimed(uid)) return message;
  const fen = message.myClaimFen(uid);
  const claim = { claimed_by_me: true, ...(fen > 0 && { my_claim_fen: fen }) };
  return message.copyWith({ content: { ...message.content, ...claim } });
}

/** Updates of money messages leave out what the row they replace already knows. */
export function withKnownMoney(message: ChatMessage, row: ChatMessage, uid: number): ChatMessage {
  if (!message.isRedPacket && !message.isTransfer) return message;
  const { content } = message;
  const known: JsonMap = {};
  if (row.hasClaimed(uid) && !message.hasClaimed(uid)) known.claimed_by_me = true;
  const claimFen = message.myClaimFen(uid) || row.myClaimFen(uid);
  if (claimFen > 0 && intOf(content.my_claim_fen) < 1) known.my_claim_fen = claimFen;
  if (message.moneyFen === 0 && row.moneyFen > 0) known.amount = row.moneyFen;
  if (!textOf(content.note) && textOf(row.content.note)) known.note = textOf(row.content.note);
  return Object.keys(known).length === 0 ? message : message.copyWith({ content: { ...content, ...known } });
}
