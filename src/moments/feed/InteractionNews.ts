import { intOf, isMap, type JsonMap, Store, textOf } from '@/base';
import type { ImApiService } from '@/service';
import { sessionEpoch } from '@/session';

interface NewsState {
  /** Likes and comments that the user hasn't looked at. */
  count: number;
  /** Of whom the latest one is. */
  avatar: string;
}

/** What others have done with the user's moments since the user last looked. */
export class InteractionNews extends Store<NewsState> {
  private readonly epoch = sessionEpoch();

  constructor(private readonly api: Pick<ImApiService, 'momentInteractionsUnread'>) {
    super({ count: 0, avatar: '' });
  }

  async reload(): Promise<void> {
    try {
      this.take(await this.api.momentInteractionsUnread());
    } catch {
      // The old count is as good as any.
    }
  }

  readonly onPacket = ({ type, data }: JsonMap): void => {
    if (type !== 'moment.interaction') return;
    if (isMap(data)) this.take(data);
    else void this.reload();
  };

  clear(): void {
    this.update({ count: 0, avatar: '' });
  }

  private take({ count, avatar }: JsonMap): void {
    if (this.epoch === sessionEpoch()) this.update({ count: intOf(count), avatar: textOf(avatar) });
  }
}
