import type { Clock, JsonMap } from '@/base';
import type { ImApiService, ImagePrepare } from '@/service';
import type { Post, PostFiles } from '../Post';

/** What the outbox gives those who work for it, and what it wants to know. */
export interface HttpQueuesHost {
  clock: Clock;
  images: ImagePrepare;
  /** The service, as long as the signal lets it work. */
  api(signal: AbortSignal): ImApiService;
  isLinkUp(): boolean;
  tell(text: string): void;
  /** The messages on their way, in order. */
  waiting(): readonly Post[];
  filesOf(post: Post): Promise<PostFiles>;
  progress(clientMsgId: string, fraction: number): void;
  /** Its files are with the service. */
  uploaded(clientMsgId: string, content: JsonMap): void;
  failed(clientMsgId: string, error: string): void;
  /** The service has taken it. */
  stored(message: JsonMap): void;
  refused(post: Post, error: string): void;
  /** They go over the link instead. */
  handOver(posts: readonly Post[]): void;
}
