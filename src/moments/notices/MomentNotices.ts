import { errorText, type JsonMap, LatestAnswer, PageState } from '@/base';
import type { MomentStore } from '../MomentStore';
import { momentIdOf } from '../model/readMoment';

interface NoticesState {
  /** The newest first; undefined until they have come. */
  readonly notices: readonly JsonMap[] | undefined;
  readonly isLoading: boolean;
}

interface NoticesParts {
  store: MomentStore;
  read: () => Promise<readonly JsonMap[]>;
  onPacket: (listener: (packet: JsonMap) => void) => () => void;
  toast: (text: string) => void;
}

/** Who has liked and commented the user's moments. Follows what happens while the user looks. */
export class MomentNotices extends PageState<NoticesState> {
  private stops: (() => void)[] = [];
  private readonly answers = new LatestAnswer();

  constructor(private readonly parts: NoticesParts) {
    super({ notices: undefined, isLoading: true });
  }

  override enter(): void {
    super.enter();
    const { store, onPacket } = this.parts;
    this.stops = [
      store.subscribe(() => {
        const { notices = [] } = this.state;
        const left = this.withoutGone(notices);
        if (left.length < notices.length) this.update({ notices: left });
      }),
      onPacket(({ type }) => {
        if (type === 'moment.interaction') void this.reload().catch(() => {});
      }),
    ];
    void this.load();
  }

  override leave(): void {
    super.leave();
    for (const stop of this.stops) stop();
  }

  async load(): Promise<void> {
    try {
      await this.reload();
    } catch (error) {
      if (this.isShown) this.parts.toast(errorText(error));
      this.update({ isLoading: false });
    }
  }

  private async reload(): Promise<void> {
    const question = this.answers.ask();
    const notices = await this.parts.read();
    if (this.answers.take(question)) this.update({ notices: this.withoutGone(notices), isLoading: false });
  }

  private withoutGone(notices: readonly JsonMap[]): readonly JsonMap[] {
    const { gone } = this.parts.store.state;
    return notices.filter((notice) => !gone.has(momentIdOf(notice)));
  }
}
