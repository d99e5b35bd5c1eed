import { intOf, type JsonMap, type JsonValue } from '@/base';
import type { ChatMessage } from '@/service';

/**
 * The service marks a red packet with what the asking user took out of it. Accounts share the device's messages,
 * so the marks become entries in the lists of claims, which name the user.
 */
export function forAnyViewer(message: ChatMessage, viewerUid: number): ChatMessage {
  if (!('my_claim_fen' in message.content || 'claimed_by_me' in message.content)) return message;
  const { my_claim_fen, claimed_by_me, ...content } = message.content;
  const fen = intOf(my_claim_fen);
  if (viewerUid > 0 && (claimed_by_me === true || fen > 0)) {
    addTo(content, 'claimer_uids', viewerUid, (uid) => intOf(uid) === viewerUid);
    if (fen > 0 && message.copyWith({ content }).myClaimFen(viewerUid) === 0)
      addTo(content, 'claims', { uid: viewerUid, fen }, () => false);
  }
  return message.copyWith({ content });
}

function addTo(content: JsonMap, key: string, item: JsonValue, isSame: (other: JsonValue) => boolean): void {
  const list = content[key];
  const items = Array.isArray(list) ? list : [];
  if (!items.some(isSame)) content[key] = [item, ...items];
}
