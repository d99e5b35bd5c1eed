import { isMap, textOf } from '@/base';
import { imClient } from '@/session';

/** Calls `onNews` each time the service changes the message of one red packet or transfer, until the result is called. */
export function followMoney(key: 'packet_id' | 'transfer_id', id: string, onNews: () => void): () => void {
  return imClient.onPacket(({ type, data }) => {
    const content = type === 'chat.message_update' && isMap(data) ? data.content : undefined;
    if (isMap(content) && textOf(content[key]) === id) onNews();
  });
}
