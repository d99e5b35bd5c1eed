import { type Clock, encodeJson, errorText, intOf, isMap, type JsonMap, Timer, textOf } from '@/base';
import type { FileStore, LocalFile, Preferences } from '@/platform';
import { ApiException, type ChatImagePrepare, ChatMessage, type ImApiService } from '@/service';
import { groupConversationId, privateConversationId } from '../conversationIds';
import type { ImClient, Packet } from '../link/ImClient';
import { asFailed, needsFriendVerify } from '../link/sendFailure';
import { sessionEpoch } from '../sessionResets';
import {
  type FileRole,
  type Obstacle,
  type Outcome,
  obstacleTexts,
  type Post,
  type Posted,
  type PostFiles,
  type PostOptions,
  type PostTarget,
  packetOf,
} from './Post';
import { PostedFiles } from './PostedFiles';
import { PostFolder } from './PostFolder';
import { UploadProgress } from './UploadProgress';
import type { Upload, uploadFiles } from './uploadFiles';

/** `added` and `changed` messages are in the outbox; a `gone` one will never arrive. */
export type OutboxListener = (event: 'added' | 'changed' | 'gone', message: ChatMessage) => void;

interface OutboxParts {
  clock: Clock;
  preferences: Preferences;
  files: FileStore;
  im: ImClient;
  api: ImApiService;
  images: ChatImagePrepare;
  myUid: () => number;
  obstacle: (target: PostTarget) => Obstacle | undefined;
  tell: (text: string) => void;
  /** Few sessions begin with an upload, so its code comes later. */
  loadUploader: () => Promise<{ uploadFiles: typeof uploadFiles }>;
}

const retryMs = 5000;

/**
 * The one way to send a message, from wherever. It keeps what the service hasn't confirmed on the device, files
 * included: those on their way until the service answers, and those that failed until the user deletes them or tries
 * again. They outlive the page and wait for their user's next session. The service takes a repeated message once.
 */
export class Outbox {
  readonly progress = new UploadProgress();
  private readonly files: PostedFiles;
  private folder: PostFolder | undefined;
  private readonly listeners = new Set<OutboxListener>();
  private readonly outcomes = new Map<string, (outcome: Outcome) => void>();
  /** Went out over the present link and has no answer yet. */
  private readonly handed = new Set<string>();
  private readonly busy = new Set<'upload' | 'request'>();
  private readonly retry: Timer;
  private wasLinkUp = false;
  private lastMs = 0;

  constructor(private readonly parts: OutboxParts) {
    const { im, clock } = parts;
    this.files = new PostedFiles(parts.files, parts.myUid);
    this.retry = new Timer(clock);
    // The first to hear, so that everybody else finds the outbox up to date.
    im.onPacket((packet) => this.onPacket(packet));
    im.subscribe(() => this.onLink());
    im.messages = this;
  }

  listen(listener: OutboxListener): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  /** Shows the message in its chat at once, and sees to it that it arrives. */
  post(
    target: PostTarget,
    msgType: string,
    content: JsonMap,
    files: PostFiles = {},
    { isBatch = false, index = 0, isRequest = false, clientMsgId: givenId = '' }: PostOptions = {},
  ): Posted {
    if (this.posts.find(givenId)) return this.postAgain(givenId);
    const obstacle = this.parts.obstacle(target);
    // A text stays with its sender, who can ask for friendship right there.
    if (obstacle === 'muted' || (obstacle && msgType !== 'text'))
      return { clientMsgId: '', outcome: Promise.resolve({ error: obstacleTexts[obstacle] }) };
    const message = this.newMessage(target, msgType, content, { file: files.main, index, givenId });
    const { clientMsgId } = message;
    const names = Object.entries(files).map(([role, file]) => [role, file.name]);
    const post: Post = {
      message: obstacle ? asFailed(message, true) : message,
      files: Object.fromEntries(names),
      isBatch,
      isRequest,
    };
    this.files.keep(clientMsgId, files);
    this.posts.keep(post);
    this.tell('added', post.message);
    if (obstacle) return { clientMsgId, outcome: Promise.resolve({ error: obstacleTexts[obstacle] }) };
    const outcome = this.outcomeOf(clientMsgId);
    this.run();
    return { clientMsgId, outcome };
  }

  private postAgain(clientMsgId: string): Posted {
    const outcome = this.outcomeOf(clientMsgId);
    this.repeat(clientMsgId);
    return { clientMsgId, outcome };
  }

  private outcomeOf(clientMsgId: string): Promise<Outcome> {
    return new Promise((resolve) => this.outcomes.set(clientMsgId, resolve));
  }

  /** Sends a message that failed once more, under the same id. */
  repeat(clientMsgId: string): void {
    const post = this.posts.find(clientMsgId);
    if (post?.message.status !== 'failed') return;
    const { need_friend_verify: _, ...content } = post.message.content;
    const createdAt = new Date(this.nextMs()).toISOString();
    this.change(post, new ChatMessage(post.message, { content, createdAt, status: 'sending' }));
    this.run();
  }

  /** Takes in a message that the service has made for the user, such as a red packet. */
  receive(stored: JsonMap): void {
    this.parts.im.receiveOwn({ type: 'chat.sent', data: stored });
  }

  messagesOf(conversationId: string): ChatMessage[] {
    return this.posts
      .all()
      .map(({ message }) => message)
      .filter((message) => message.conversationId === conversationId);
  }

  /**
   * Deletes messages of the user's choice. One that still waits never goes out; one that is on the wire may arrive.
   * Gives the ids of those that it held.
   */
  withdraw(clientMsgIds: readonly string[]): string[] {
    const held = this.posts.all().filter(({ message }) => clientMsgIds.includes(message.clientMsgId));
    for (const { message } of held) {
      this.forget(message);
      this.settle(message.clientMsgId, { error: '' });
    }
    return held.map(({ message }) => message.clientMsgId);
  }

  /** Forgets messages that failed; one on its way can't be called back. */
  forgetFailed(isGone: (message: ChatMessage) => boolean): void {
    for (const { message } of this.posts.all())
      if (message.status === 'failed' && isGone(message)) this.forget(message);
  }

  /** What the device holds of a message that isn't confirmed yet. */
  fileOf({ clientMsgId }: ChatMessage, role: FileRole): Promise<Blob | undefined> {
    const isKnown = this.posts.find(clientMsgId)?.files[role] !== undefined;
    return isKnown ? this.files.get(clientMsgId, role) : Promise.resolve(undefined);
  }

  /** As `fileOf`, for the first frame: only what this page has held already. */
  peekFile({ clientMsgId }: ChatMessage, role: FileRole): Blob | undefined {
    return this.files.peek(clientMsgId, role);
  }

  /** The next message for the link, which asks whenever it may send one. */
  take(): string | undefined {
    const post = this.posts
      .all()
      .find(
        ({ message, files, isRequest }) =>
          message.status === 'sending' &&
          !isRequest &&
          !hasFiles(files) &&
          !this.handed.has(message.clientMsgId),
      );
    if (!post) return undefined;
    this.handed.add(post.message.clientMsgId);
    return encodeJson({ type: 'chat.send', data: packetOf(post.message) });
  }

  /** The user is gone. What waits stays on the device. */
  leave(): void {
    this.folder = undefined;
    this.handed.clear();
    this.retry.cancel();
    this.progress.clear();
    for (const settle of this.outcomes.values()) settle({ error: '' });
    this.outcomes.clear();
  }

  /** Read anew whenever another user has signed in. */
  private get posts(): PostFolder {
    const uid = this.parts.myUid();
    if (this.folder?.uid !== uid) this.folder = new PostFolder(this.parts.preferences, uid);
    return this.folder;
  }

  private newMessage(
    target: PostTarget,
    msgType: string,
    content: JsonMap,
    { givenId, ...media }: { file?: LocalFile; index: number; givenId: string },
  ): ChatMessage {
    const { peerUid = 0, groupId = '' } = target;
    const fromUid = this.parts.myUid();
    const ms = this.nextMs();
    const clientMsgId = givenId || clientIdFor(msgType, ms, media);
    return new ChatMessage({
      msgId: clientMsgId,
      clientMsgId,
      fromUid,
      toUid: groupId ? 0 : peerUid,
      groupId,
      conversationId:
        target.conversationId || groupConversationId(groupId) || privateConversationId(fromUid, peerUid),
      msgType,
      content,
      chatType: groupId ? 'group' : 'private',
      status: 'sending',
      createdAt: new Date(ms).toISOString(),
    });
  }

  /** Later than all others, whatever the clock says: ids never repeat, and the order is that of sending. */
  private nextMs(): number {
    const newest = this.posts.all().at(-1)?.message.createdAt ?? '';
    this.lastMs = Math.max(this.parts.clock.now(), this.lastMs + 1, (Date.parse(newest) || 0) + 1);
    return this.lastMs;
  }

  private run(): void {
    this.runWork();
    this.parts.im.sendMessages();
  }

  private runWork(): void {
    void this.work(
      'upload',
      ({ files }) => hasFiles(files),
      (post) => this.upload(post),
    );
    void this.work(
      'request',
      ({ files, isRequest }) => isRequest && !hasFiles(files),
      (post) => this.request(post),
    );
  }

  /** Does one after another for as long as there is something to do and the service can be reached. */
  private async work(
    kind: 'upload' | 'request',
    isDue: (post: Post) => boolean,
    act: (post: Post) => Promise<void>,
  ): Promise<void> {
    if (this.busy.has(kind)) return;
    this.busy.add(kind);
    let post: Post | undefined;
    const next = () => this.posts.all().find((other) => other.message.status === 'sending' && isDue(other));
    for (post = next(); post; post = next()) {
      const epoch = sessionEpoch();
      try {
        await act(post);
      } catch (error) {
        if (epoch !== sessionEpoch()) continue;
        if (error instanceof ApiException && error.isUnreachable) {
          this.retry.start(retryMs, () => this.run());
          break;
        }
        this.fail(post.message.clientMsgId, errorText(error), false);
      }
    }
    this.busy.delete(kind);
  }

  /**
   * The finished content of a message that many are to get, whose files then go to the service once. Fails with a
   * text for the user.
   */
  async uploadContent(upload: Upload, onProgress: (share: number) => void): Promise<JsonMap> {
    const { loadUploader, api, images, tell } = this.parts;
    const { uploadFiles } = await loadUploader().catch(() => {
      throw new ApiException(-1, '网络异常', true);
    });
    return uploadFiles(upload, { api, images, tell, onProgress });
  }

  private async upload(post: Post): Promise<void> {
    const { clientMsgId, msgType, content } = post.message;
    const epoch = sessionEpoch();
    const files = await this.files.load(post);
    if (epoch !== sessionEpoch()) return;
    const finished = await this.uploadContent({ msgType, content, files, isBatch: post.isBatch }, (share) =>
      this.progress.set(clientMsgId, share),
    );
    if (epoch !== sessionEpoch()) return;
    this.progress.set(clientMsgId, 1);
    const now = this.posts.find(clientMsgId);
    if (!now) return;
    this.change({ ...now, files: {} }, now.message.copyWith({ content: finished }));
    this.parts.im.sendMessages();
  }

  private async request({ message }: Post): Promise<void> {
    const { clientMsgId, groupId, toUid, msgType, content } = message;
    const epoch = sessionEpoch();
    const { conversation_id } = packetOf(message);
    const to = groupId ? { groupId } : { toUid };
    try {
      const stored = await this.parts.api.sendChatMessage({
        ...to,
        conversationId: textOf(conversation_id),
        msgType,
        content,
        clientMsgId,
      });
      if (epoch !== sessionEpoch()) return;
      this.receive({ client_msg_id: clientMsgId, ...stored });
    } catch (error) {
      if (epoch !== sessionEpoch()) return;
      const post = this.posts.find(clientMsgId);
      if (!post) return;
      if (error instanceof ApiException && error.isUnreachable) {
        // The link takes it as soon as it is up. Should the request have arrived, this is its repetition. Those
        // behind it take the same way, so that none overtakes it.
        for (const waiting of this.posts.all())
          if (waiting.isRequest && !hasFiles(waiting.files))
            this.posts.keep({ ...waiting, isRequest: false });
        this.parts.im.sendMessages();
        return;
      }
      this.forget(message);
      this.settle(clientMsgId, { error: errorText(error) });
    }
  }

  private onPacket(packet: Packet): void {
    const { type, data } = packet;
    if (!isMap(data)) return;
    const clientMsgId = textOf(data.client_msg_id).trim();
    if (type === 'sys' && data.event === 'chat_send_failed') {
      this.fail(clientMsgId, textOf(packet.msg, '发送失败'), needsFriendVerify(packet));
    } else if (
      type === 'chat.sent' ||
      (type === 'chat.message' && intOf(data.from_uid) === this.parts.myUid())
    ) {
      const post = this.posts.find(clientMsgId);
      if (!post) return;
      this.clear(post.message);
      this.settle(clientMsgId, { message: ChatMessage.fromJson(data) });
    }
  }

  /** What went out over an earlier link may never have arrived. */
  private onLink(): void {
    const { isUp } = this.parts.im;
    if (isUp === this.wasLinkUp) return;
    this.wasLinkUp = isUp;
    this.handed.clear();
    // The link asks for messages by itself.
    if (isUp) this.runWork();
  }

  /** The message moves to the present, so that the user finds the failure at the end of the chat. */
  private fail(clientMsgId: string, error: string, needFriendVerify: boolean): void {
    const post = this.posts.find(clientMsgId);
    if (post?.message.status !== 'sending') return;
    this.handed.delete(clientMsgId);
    this.progress.forget(clientMsgId);
    const createdAt = new Date(this.parts.clock.now()).toISOString();
    this.change(post, new ChatMessage(asFailed(post.message, needFriendVerify), { createdAt }));
    this.settle(clientMsgId, { error });
  }

  private change(post: Post, message: ChatMessage): void {
    this.posts.keep({ ...post, message });
    this.tell('changed', message);
  }

  private forget(message: ChatMessage): void {
    this.clear(message);
    this.tell('gone', message);
  }

  private clear({ clientMsgId }: ChatMessage): void {
    this.posts.forget(clientMsgId);
    this.handed.delete(clientMsgId);
    this.progress.forget(clientMsgId);
    this.files.forget(clientMsgId);
  }

  private settle(clientMsgId: string, outcome: Outcome): void {
    this.outcomes.get(clientMsgId)?.(outcome);
    this.outcomes.delete(clientMsgId);
  }

  private tell(event: Parameters<OutboxListener>[0], message: ChatMessage): void {
    for (const listener of [...this.listeners]) listener(event, message);
  }
}

const hasFiles = (files: Post['files']) => Object.keys(files).length > 0;

/** Pictures and videos that come from the device have ids of their own kind. */
function clientIdFor(
  msgType: string,
  ms: number,
  { file, index }: { file?: LocalFile; index: number },
): string {
  const kind = file && { image: 'img', video: 'vid' }[msgType];
  if (!kind) return `c_${ms}`;
  let hash = 0;
  for (const letter of file.id) hash = (hash * 31 + letter.charCodeAt(0)) & 0xffff;
  return `c_${kind}_${ms}000_${index}_${hash}`;
}
