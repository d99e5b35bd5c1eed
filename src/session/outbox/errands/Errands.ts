import type { Clock, JsonMap } from '@/base';
import type { ImApiService, ImagePrepare } from '@/service';
import type { Post, PostFiles } from '../Post';
import { Requests } from './Requests';
import { Uploads } from './Uploads';

export { type Upload, uploadFiles } from './uploadFiles';

/** What the outbox gives those who work for it, and what it wants to know. */
export interface Desk {
  clock: Clock;
  images: ImagePrepare;
  /** The service, as long as the signal lets it work. */
  api(signal: AbortSignal): ImApiService;
  isLinkUp(): boolean;
  tell(text: string): void;
  /** The messages on their way, in order. */
  waiting(): readonly Post[];
  filesOf(post: Post): Promise<PostFiles>;
  progress(clientMsgId: string, share: number): void;
  /** Its files are with the service. */
  uploaded(clientMsgId: string, content: JsonMap): void;
  failed(clientMsgId: string, error: string): void;
  /** The service has taken it. */
  stored(message: JsonMap): void;
  refused(post: Post, error: string): void;
  /** They go over the link instead. */
  handOver(posts: readonly Post[]): void;
}

/** What has to be done for messages before the link takes them, or in its place. */
export class Errands {
  private readonly uploads: Uploads;
  private readonly requests: Requests;

  constructor(desk: Desk) {
    this.uploads = new Uploads(desk);
    this.requests = new Requests(desk);
  }

  run(): void {
    this.uploads.run();
    void this.requests.run();
  }

  wake(): void {
    this.uploads.wake();
  }

  /** Whether work would be lost by stopping. */
  get isBusy(): boolean {
    return this.uploads.isBusy;
  }

  /** Ends everything at once. */
  stop(): void {
    this.uploads.stop();
    this.requests.stop();
  }
}
