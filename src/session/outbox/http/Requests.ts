import { textOf, withTimeLimit } from '@/base';
import { isRefusal } from '@/service';
import { nextStepOf, type Post, packetOf } from '../Post';
import type { HttpQueuesHost } from './HttpQueuesHost';
import { reasonOf } from './reasonOf';

/** Then the link takes the message, and whichever answers first is heard. */
const answerLimitMs = 3000;

/**
 * Sends messages by requests, one after another. When one gets no usable answer, it takes the link with all behind it:
 * should the request have arrived, this is its repetition, and none overtakes another.
 */
export class Requests {
  private running: AbortController | undefined;

  constructor(private readonly host: HttpQueuesHost) {}

  async run(): Promise<void> {
    if (this.running) return;
    const end = new AbortController();
    this.running = end;
    for (let post = this.waiting()[0]; post && !end.signal.aborted; post = this.waiting()[0])
      await this.send(post, end.signal);
    if (this.running === end) this.running = undefined;
  }

  stop(): void {
    this.running?.abort();
    this.running = undefined;
  }

  private async send(post: Post, signal: AbortSignal): Promise<void> {
    const { host } = this;
    try {
      const isStored = await withTimeLimit(host.clock, answerLimitMs, this.ask(post, signal), false);
      if (isStored || signal.aborted) return;
    } catch (error) {
      if (signal.aborted) return;
      if (isRefusal(error)) return host.refused(post, reasonOf(error, '消息内容过长'));
    }
    host.handOver(this.waiting());
  }

  private async ask({ message }: Post, signal: AbortSignal): Promise<boolean> {
    const { clientMsgId, groupId, toUid, msgType, content } = message;
    const stored = await this.host.api(signal).sendChatMessage({
      ...(groupId ? { groupId } : { toUid }),
      conversationId: textOf(packetOf(message).conversation_id),
      msgType,
      content,
      clientMsgId,
    });
    if (!textOf(stored.msg_id)) return false;
    if (!signal.aborted) this.host.stored({ ...stored, client_msg_id: clientMsgId });
    return true;
  }

  private waiting(): readonly Post[] {
    return this.host.waiting().filter((post) => nextStepOf(post) === 'request');
  }
}
