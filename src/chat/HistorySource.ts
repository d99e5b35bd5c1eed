import { isMap, type JsonMap, textOf } from '@/base';
import { ChatMessage } from '@/service';
import { byTime } from '@/session';
import type { ChatIdentity } from './ChatIdentity';
import type { ChatParts } from './ChatParts';

export const pageSize = 30;
const aroundSize = 60;
const answerLimitMs = 8000;

/** Messages as the service sent them, oldest first; undefined when it gave none, which is no empty page. */
export type Page = readonly ChatMessage[] | undefined;

interface Asked {
  /** The page ends before this message; without one it is the newest page. */
  before: ChatMessage | undefined;
  answer: (page: Page) => void;
}

/** Asks the service for the history of one conversation. Failures give no page. */
export class HistorySource {
  private asked: readonly Asked[] = [];

  constructor(
    private readonly parts: ChatParts,
    private readonly chat: ChatIdentity,
  ) {}

  newestByHttp(): Promise<Page> {
    return this.load(pageSize);
  }

  around(msgId: string): Promise<Page> {
    return this.load(aroundSize, msgId);
  }

  /** May never answer: a link that is down drops the question. */
  newestBySocket(): Promise<Page> {
    this.asked = this.asked.filter(({ before }) => before);
    return this.ask(undefined);
  }

  async before(message: ChatMessage): Promise<Page> {
    const page = this.ask(message);
    const cancel = this.parts.clock.after(answerLimitMs, () =>
      this.settle(
        this.asked.find(({ before }) => before === message),
        undefined,
      ),
    );
    return page.finally(cancel);
  }

  /** A reply over the socket. Every open chat hears every reply, so it counts only where it was asked for. */
  onResult(data: JsonMap): void {
    const page = Array.isArray(data.list) ? data.list.filter(isMap).map(ChatMessage.fromJson) : undefined;
    const isMine = this.chat.isAskedBy(data);
    if (isMine === undefined && page?.length && !page.some((message) => this.chat.owns(message))) return;
    if (isMine === false) return;
    const beforeId = textOf(data.before_msg_id);
    const isFor = (before: ChatMessage) =>
      isMine ? before.msgId === beforeId : (page ?? []).every((message) => byTime(message, before) < 0);
    // A reply that doesn't say what was asked goes to the question that it fits.
    const older = this.asked.find(({ before }) => before && isFor(before));
    this.settle(older ?? (isMine && beforeId ? undefined : this.asked.find(({ before }) => !before)), page);
  }

  private ask(before: ChatMessage | undefined): Promise<Page> {
    return new Promise((answer) => {
      this.asked = [{ before, answer }, ...this.asked];
      this.parts.im.history({ ...this.chat.historyKeys, beforeMsgId: before?.msgId });
    });
  }

  private settle(question: Asked | undefined, page: Page): void {
    this.asked = this.asked.filter((asked) => asked !== question);
    question?.answer(page);
  }

  private async load(limit: number, aroundMsgId?: string): Promise<Page> {
    const { peerUid, ...keys } = this.chat.historyKeys;
    const of = this.chat.isFileHelper ? keys : { ...keys, peerUid };
    return this.parts.api.messageHistory(limit, { ...of, aroundMsgId }).catch(() => undefined);
  }
}
