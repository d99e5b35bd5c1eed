import { errorText, type JsonMap, PageState, textOf } from '@/base';
import type { ImApiService } from '@/service';
import { sessionEpoch } from '@/session';
import type { MomentPlace } from '../MomentActions';

interface DetailState {
  /** None until it has been loaded. */
  moment: JsonMap | null;
  isLoading: boolean;
  /** Why there is nothing to show. */
  error: string;
}

interface DetailParts {
  api: Pick<ImApiService, 'momentDetail'>;
  /** The moment was deleted. */
  onRemoved: () => void;
}

/** One moment on a page of its own. */
export class MomentDetail extends PageState<DetailState> implements MomentPlace {
  private readonly epoch = sessionEpoch();

  constructor(
    private readonly momentId: string,
    known: JsonMap | undefined,
    private readonly parts: DetailParts,
  ) {
    const moment = known && Object.keys(known).length > 0 ? known : null;
    super({ moment, isLoading: !moment, error: '' });
  }

  /** A failure leaves what is known on the screen. */
  async load(): Promise<void> {
    try {
      const moment = await this.parts.api.momentDetail(this.momentId);
      if (this.isCurrent) this.update({ moment, isLoading: false, error: '' });
    } catch (error) {
      this.update({ isLoading: false, error: errorText(error) });
    }
  }

  /** Somebody has liked or commented. */
  readonly onPacket = ({ type, data }: JsonMap): void => {
    if (type !== 'moment.interaction' || !data || typeof data !== 'object' || !('moment_id' in data)) return;
    if (textOf(data.moment_id) === this.momentId) void this.load();
  };

  find(id: string): JsonMap | undefined {
    return id === this.momentId ? (this.state.moment ?? undefined) : undefined;
  }

  change(id: string, edit: (moment: JsonMap) => JsonMap): void {
    const moment = this.find(id);
    if (moment && this.isCurrent) this.update({ moment: edit(moment) });
  }

  remove(): void {
    if (this.isShown) this.parts.onRemoved();
  }

  /** The feed asks for the moment again when the page has closed. */
  save(): void {}

  private get isCurrent(): boolean {
    return this.epoch === sessionEpoch();
  }
}
