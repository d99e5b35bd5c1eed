/*
 * Loads the receipts of one message on entering the page, and again whenever `load` is called, as
 * a retry does. What the service sends is checked field by field, so that odd entries can't break
 * the page.
 */
import { errorText, intOf, isMap, type JsonValue, lineOf, PageState, textOf } from '@/base';
import type { ImApiService } from '@/service';

export interface Receiver {
  id: number;
  name: string;
  avatar: string;
}

interface MessageReceiptsState {
  loading: boolean;
  error: string;
  read: readonly Receiver[];
  unread: readonly Receiver[];
  readCount: number;
  unreadCount: number;
}

/** Who has read a message. The counts given stand until the service has answered. */
export class MessageReceipts extends PageState<MessageReceiptsState> {
  constructor(
    private readonly msgId: string,
    private readonly api: Pick<ImApiService, 'messageReceipts'>,
    counts: { readCount: number; unreadCount: number },
  ) {
    super({ loading: true, error: '', read: [], unread: [], ...counts });
  }

  override enter(): void {
    super.enter();
    void this.load();
  }

  async load(): Promise<void> {
    this.update({ loading: true, error: '' });
    try {
      const reply = await this.api.messageReceipts(this.msgId);
      const read = receiversOf(reply.read);
      const unread = receiversOf(reply.unread);
      // The service's count wins over the list's length, which may be smaller because unusable
      // entries were dropped.
      const readCount = intOf(reply.read_count, read.length);
      const unreadCount = intOf(reply.unread_count, unread.length);
      this.update({ loading: false, read, unread, readCount, unreadCount });
    } catch (error) {
      // Lists and counts are left as they were, so the tabs keep their figures beside the error.
      this.update({ loading: false, error: errorText(error) });
    }
  }
}

/**
 * Anything but a list gives no receivers. Entries that aren't objects or whose id is below 1 are
 * left out, and a blank nickname is replaced by one made from the id.
 */
function receiversOf(value: JsonValue | undefined): Receiver[] {
  if (!Array.isArray(value)) return [];
  return value.filter(isMap).flatMap((member) => {
    const id = intOf(member.user_id);
    const name = lineOf(member.nickname).trim() || `用户${id}`;
    return id < 1 ? [] : [{ id, name, avatar: textOf(member.avatar) }];
  });
}
