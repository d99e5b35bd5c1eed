import { findMessage, type Message, memberUids, messageJson, noteMissed } from '../chats/messages';
import { intIn } from '../input';
import { type JsonMap, Refusal, type Service } from '../Service';

export const dayMs = 24 * 3600_000;

export function amountIn(input: JsonMap, mostFen: number, message: string): number {
  const fen = intIn(input, 'amount_fen');
  if (fen < 1 || fen > mostFen) throw new Refusal(message);
  return fen;
}

/** Writes keys over the content of a stored message, which its chat may have lost since. */
export function changeContent(service: Service, seq: number, changes: JsonMap): Message | undefined {
  const message = findMessage(service, String(seq));
  if (!message) return undefined;
  const content = { ...message.content, ...changes };
  service.db.run('UPDATE messages SET content = ? WHERE seq = ?', [JSON.stringify(content), seq]);
  return { ...message, content };
}

/** Shows everybody in the chat what has become of a message. `ownContent` is for one of them alone. */
export function pushUpdate(
  service: Service,
  message: Message | undefined,
  ownContent: { uid: number; content: JsonMap } = { uid: 0, content: {} },
): void {
  if (!message) return;
  const readers = memberUids(service, message.conversation_id);
  const reached = readers.flatMap((uid) => {
    const own = uid === ownContent.uid ? ownContent.content : {};
    const data = messageJson({ ...message, content: { ...message.content, ...own } });
    return service.push(uid, { type: 'chat.message_update', data });
  });
  noteMissed(service, message.seq, readers, reached, true);
}
