/*
 * Gives tests of chats a service to talk to, built on TestSession. A test fills `stored`, opens a
 * ChatStore and lets time pass; history questions are then answered from `stored`, over HTTP by
 * pageFor and over the socket by answerHistory. The fake clock moves only when told, so the
 * socket's answers go out within pass().
 */
import { isMap, textOf } from '@/base';
import { type HttpRequest, ScreenshotWatch } from '@/platform';
import { FakeHostBridge } from '@/platform/testing';
import type { ChatMessage } from '@/service';
import { type Data, TestSession, time } from '@/session/testing';
import type { ChatTarget } from './ChatIdentity';
import { ChatStore } from './ChatStore';
import { OpenChats } from './OpenChats';
import { PeerIdBoundCache } from './PeerIdBoundCache';

export const privateChat: ChatTarget = { peerUid: 5, title: '小明' };
export const groupChat: ChatTarget = { groupId: '7', title: '同学' };

/** A message of the service. Ids count up with time: "m0012" is from the 12th second. */
export function message(number: number, fields: Data = {}): Data {
  // Ids are padded to four digits so that comparing them as strings follows time, on which
  // answerHistory relies; that holds up to 9999. `fields` comes last and replaces whole values: a
  // given `content` isn't merged with the default text.
  return {
    msg_id: `m${String(number).padStart(4, '0')}`,
    from_uid: 5,
    to_uid: 1,
    conversation_id: 'p_1_5',
    msg_type: 'text',
    content: { text: `text ${number}` },
    status: 'sent',
    created_at: new Date(Date.parse(time(0)) + number * 1000).toISOString(),
    ...fields,
  };
}

/**
 * Both ends are included: messages(3, 5) gives m0003, m0004 and m0005.
 */
export const messages = (from: number, to: number, fields: Data = {}) =>
  Array.from({ length: to - from + 1 }, (_, index) => message(from + index, fields));

/** "m0003" and so on, as numbers; other ids as they are. */
export const numbers = (rows: readonly ChatMessage[]) =>
  rows.map(({ msgId }) => (/^m\d+$/.test(msgId) ? Number(msgId.slice(1)) : msgId));

export const range = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => from + index);

/** Chats over a service that holds `stored` as the only history, oldest first. */
export class TestChats extends TestSession {
  stored: Data[] = [];
  /**
   * While false, questions over the socket wait. They aren't counted as answered, so a later
   * pass() on the same link still answers them once this is true again.
   */
  answersSocket = true;
  readonly toasts: string[] = [];
  readonly host = new FakeHostBridge();
  readonly openChats = new OpenChats(this.conversationList, this.lifecycle);
  private answered = 0;
  private answeredOn: unknown;

  constructor() {
    super();
    // Reads `stored` at the time of the request, so a test may fill or change it after
    // construction.
    this.replies['/api/im/message/history'] = (request) => ({ list: this.pageFor(request) });
    this.replies['/api/im/friend/list'] = () => [{ id: 5, nickname: '小明', relation: 'friend' }];
  }

  create(target: ChatTarget = privateChat): ChatStore {
    // Stores made here share the session's caches and openChats, but each gets its own
    // ScreenshotWatch and PeerIdBoundCache.
    return new ChatStore(target, {
      clock: this.clock,
      api: this.api,
      im: this.im,
      session: this.controller,
      conversationList: this.conversationList,
      friendList: this.friendList,
      groupList: this.groupList,
      messages: this.messages,
      members: this.members,
      groups: this.groups,
      hidden: this.hidden,
      outbox: this.outbox,
      recalls: this.recalls,
      openChats: this.openChats,
      screenshots: new ScreenshotWatch(this.host, this.clock),
      peerIdBound: new PeerIdBoundCache(),
      toast: (text) => this.toasts.push(text),
    });
  }

  async open(target?: ChatTarget): Promise<ChatStore> {
    const chat = this.create(target);
    chat.open();
    await this.pass();
    return chat;
  }

  /** Lets the service answer, and time pass for it. */
  async pass(ms = 20): Promise<void> {
    // Time goes in 20 small steps with answers after each, so a question that follows from an
    // earlier answer is answered within the same call.
    for (let turn = 0; turn < 20; turn++) {
      await this.clock.advance(ms / 20);
      if (this.answersSocket) this.answerHistory();
    }
    // Leaves time for the answers of the last step to be worked through.
    await this.clock.advance(20);
  }

  /** The data of every packet of a type that went out over the present link. */
  sent(type: string): Data[] {
    // Packets sent before a reconnect belong to the old socket and aren't found here.
    return this.sockets.last.sent.flatMap((text) => {
      const packet = JSON.parse(text);
      return packet.type === type ? [packet.data] : [];
    });
  }

  async reconnect(whileAway: () => void): Promise<void> {
    this.sockets.last.drop();
    // Runs while the link is down, so what it adds to `stored` reaches the chat through history
    // rather than as a live packet.
    whileAway();
    // Waits for the session's own retry, which puts a new socket in the place of the dropped one.
    while (this.sockets.last.isClosed) await this.clock.advance(1000);
    if (!this.sockets.last.isOpen) this.sockets.last.open();
    await this.pass();
  }

  private answerHistory(): void {
    const socket = this.sockets.last;
    // sent() starts from nothing on a new socket, so the count must too, or its first questions
    // would be skipped.
    if (this.answeredOn !== socket) this.answered = 0;
    this.answeredOn = socket;
    const questions = this.sent('chat.history');
    for (const question of questions.slice(this.answered)) {
      const before = textOf(question.before_msg_id);
      // The newest 30 that are strictly older than the given id: before m0050 come m0020 to m0049.
      // Without an id it is the newest 30 of all.
      const list = this.stored.filter((item) => !before || textOf(item.msg_id) < before).slice(-30);
      socket.receive({ type: 'chat.history_result', data: { ...question, list } });
    }
    this.answered = questions.length;
  }

  private pageFor(request: HttpRequest): Data[] {
    const query = new URL(request.url).searchParams;
    const limit = Number(query.get('limit'));
    const around = query.get('around_msg_id');
    if (!around) return this.stored.slice(-limit);
    const at = this.stored.findIndex((item) => isMap(item) && item.msg_id === around);
    // With a limit of 20 the page holds nine rows before the message, the message itself and ten
    // after it; near either end it is shorter. An unknown id gives an empty page.
    return at < 0 ? [] : this.stored.slice(Math.max(0, at + 1 - limit / 2), at + 1 + limit / 2);
  }
}
