import { intOf, type JsonMap, Timer } from '@/base';
import { retryPauseMs } from '../LinkLine';
import { nextStepOf, type Post } from '../Post';
import type { HttpQueuesHost } from './HttpQueuesHost';
import { countFailure, isHopeless } from './isHopeless';
import { reasonOf } from './reasonOf';
import { uploadFiles } from './uploadFiles';

/** How many go on at once, and how many of them may take long. */
const [mostAtOnce, mostLarge] = [3, 2];
const largeBytes = 10_000_000;

interface Rest {
  failures: number;
  timer: Timer;
}

/** Brings files to the service, some at a time. One that fails rests longer each time, and the others go on. */
export class Uploads {
  private readonly running = new Map<string, { end: AbortController; isLarge: boolean }>();
  private readonly rests = new Map<string, Rest>();
  /** Uploaded, but behind a picture that was chosen before them. */
  private readonly finished = new Map<string, JsonMap>();

  constructor(private readonly host: HttpQueuesHost) {}

  /** Starts what is due, and ends what nobody wants any more. */
  readonly run = (): void => {
    const posts = this.host.waiting().filter((post) => nextStepOf(post) === 'upload');
    const ids = new Set(posts.map(idOf));
    for (const [id, { end }] of this.running) if (!ids.has(id)) end.abort();
    for (const post of posts) {
      const id = idOf(post);
      const isLarge = takesLong(post);
      const large = [...this.running.values()].filter((other) => other.isLarge).length;
      if (this.running.size >= mostAtOnce) return;
      if (this.running.has(id) || this.finished.has(id) || this.isResting(id)) continue;
      if (!isLarge || large < mostLarge) void this.upload(post, isLarge);
    }
  };

  get isBusy(): boolean {
    return this.running.size > 0;
  }

  /** The network is back, and nobody needs to rest any longer. */
  wake(): void {
    for (const { timer } of this.rests.values()) timer.cancel();
    this.rests.clear();
  }

  stop(): void {
    for (const { end } of this.running.values()) end.abort();
    this.wake();
    this.running.clear();
    this.finished.clear();
  }

  private async upload(post: Post, isLarge: boolean): Promise<void> {
    const { host } = this;
    const id = idOf(post);
    const { msgType, content } = post.message;
    const end = new AbortController();
    const { signal } = end;
    this.running.set(id, { end, isLarge });
    try {
      const files = await host.filesOf(post);
      const upload = { msgType, content, files, isBatch: post.isBatch };
      const finished = await uploadFiles(upload, {
        api: host.api(signal),
        images: host.images,
        tell: (text) => signal.aborted || host.tell(text),
        onProgress: (fraction) => signal.aborted || host.progress(id, fraction),
      });
      if (!signal.aborted) this.finished.set(id, finished);
    } catch (error) {
      if (!signal.aborted) this.rest(id, error);
    }
    if (this.running.get(id)?.end !== end) return;
    this.running.delete(id);
    this.release();
    this.run();
  }

  private rest(id: string, error: unknown): void {
    const { host } = this;
    const isLinkUp = host.isLinkUp();
    const { timer, failures: before } = this.rests.get(id) ?? { timer: new Timer(host.clock), failures: 0 };
    const failures = countFailure(before, error, isLinkUp);
    if (isHopeless(error, failures, isLinkUp)) {
      this.rests.delete(id);
      host.failed(id, reasonOf(error, '文件过大'));
    } else {
      this.rests.set(id, { timer, failures });
      timer.start(retryPauseMs(failures), this.run);
    }
  }

  private isResting(id: string): boolean {
    return this.rests.get(id)?.timer.isRunning ?? false;
  }

  /** Pictures that were chosen together arrive in their order, but don't wait for one that rests. */
  private release(): void {
    const blocked = new Set<string>();
    for (const post of this.host.waiting()) {
      const id = idOf(post);
      const { conversationId, msgType } = post.message;
      const content = this.finished.get(id);
      if (content && !(post.isBatch && blocked.has(conversationId))) {
        this.finished.delete(id);
        this.rests.delete(id);
        this.host.uploaded(id, content);
      } else if (
        post.isBatch &&
        msgType === 'image' &&
        nextStepOf(post) === 'upload' &&
        !this.isResting(id)
      ) {
        blocked.add(conversationId);
      }
    }
  }
}

const idOf = ({ message }: Post) => message.clientMsgId;

const takesLong = ({ message: { msgType, content } }: Post) =>
  msgType === 'video' || intOf(content.size) > largeBytes;
