import { type Clock, encodeJson, Timer } from '@/base';
import type { Tabs } from '@/platform';
import type { ImClient } from '../link/ImClient';
import type { HttpQueues, HttpQueuesHost } from './http/HttpQueues';
import { LinkLine } from './LinkLine';
import { nextStepOf, packetOf } from './Post';
import type { SharedPosts } from './SharedPosts';

const retryMs = 5000;
/** In bytes. The service closes the link on a longer one. */
const longestFrame = 1_000_000;

interface SendingParts {
  clock: Clock;
  im: ImClient;
  tabs: Tabs;
  loadHttpQueues: () => Promise<{ HttpQueues: typeof HttpQueues }>;
}

/** Brings the posts to the service. Of all tabs only the owner does; the others see to it that it is awake. */
export class Sending {
  /** Those under way that belong to no post. */
  uploads = 0;
  private readonly line: LinkLine;
  private httpQueues: HttpQueues | undefined;
  private readonly retry: Timer;
  private wasLinkUp = false;

  constructor(
    private readonly parts: SendingParts,
    private readonly posts: SharedPosts,
    private readonly host: HttpQueuesHost,
  ) {
    const { im, clock, tabs } = parts;
    this.retry = new Timer(clock);
    this.line = new LinkLine(clock, {
      wake: () => im.isUp && im.sendMessages(),
      giveUp: (id) => host.failed(id, '发送失败'),
    });
    im.messages = this;
    im.subscribe(() => this.onLink());
    tabs.isBusy = () => this.uploads > 0 || (this.httpQueues?.isBusy ?? false);
    tabs.onTurn(() => (tabs.isOwner ? this.run() : this.stop()));
  }

  /** Goes on with all that waits, and ends what nobody wants any more. */
  run(): void {
    void this.runHttpQueues();
    if (this.parts.tabs.isOwner) this.parts.im.sendMessages();
  }

  stop(): void {
    this.line.clear();
    this.httpQueues?.stop();
    this.retry.cancel();
  }

  /** The service has answered, whatever it says. */
  answered(clientMsgId: string): void {
    this.line.answered(clientMsgId);
    void this.runHttpQueues();
  }

  /** The next message for the link, which asks whenever it may send one. */
  take(): string | undefined {
    while (this.parts.tabs.isOwner) {
      const ready = this.posts.waiting().filter((post) => nextStepOf(post) === 'link');
      const post = this.posts.find(this.line.next(ready.map(({ message }) => message.clientMsgId)) ?? '');
      if (!post) break;
      const frame = encodeJson({ type: 'chat.send', data: packetOf(post.message) });
      if (frame.length * 3 <= longestFrame || new Blob([frame]).size <= longestFrame) return frame;
      this.host.failed(post.message.clientMsgId, '消息内容过长');
    }
    return undefined;
  }

  private async runHttpQueues(): Promise<void> {
    const { tabs, loadHttpQueues } = this.parts;
    const waiting = this.posts.waiting();
    if (!tabs.isOwner) {
      if (waiting.length > 0) tabs.callOwner();
      return;
    }
    if (!this.httpQueues && waiting.some((post) => nextStepOf(post) !== 'link')) {
      try {
        const { HttpQueues } = await loadHttpQueues();
        this.httpQueues ??= new HttpQueues(this.host);
      } catch {
        this.retry.start(retryMs, () => this.run());
      }
    }
    if (tabs.isOwner) this.httpQueues?.run();
  }

  private onLink(): void {
    const { im, tabs } = this.parts;
    const { isUp } = im;
    // The user may just have come back to this tab.
    if (!tabs.isOwner) void this.runHttpQueues();
    if (isUp === this.wasLinkUp) return;
    this.wasLinkUp = isUp;
    if (!isUp) return this.line.linkLost();
    this.line.linkUp();
    // The link asks for messages by itself.
    this.httpQueues?.wake();
    void this.runHttpQueues();
  }
}
