import { errorText, type JsonMap, PageState } from '@/base';
import type { MomentStore } from '../MomentStore';

interface DetailState {
  isLoading: boolean;
  /** Why there is nothing to show. */
  error: string;
}

/** One moment on a page of its own; the store has what it is like. */
export class MomentDetail extends PageState<DetailState> {
  constructor(
    private readonly momentId: string,
    known: JsonMap | undefined,
    private readonly store: Pick<MomentStore, 'hearOf' | 'find' | 'reload'>,
  ) {
    if (known && Object.keys(known).length > 0) store.hearOf({ ...known, moment_id: momentId });
    super({ isLoading: !store.find(momentId), error: '' });
  }

  /** A failure leaves what is known on the screen. */
  async load(): Promise<void> {
    try {
      await this.store.reload(this.momentId);
      this.update({ isLoading: false, error: '' });
    } catch (error) {
      this.update({ isLoading: false, error: errorText(error) });
    }
  }
}
