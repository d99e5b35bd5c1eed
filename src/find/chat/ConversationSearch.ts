import { type Clock, errorText, type JsonMap, longToastMs, PageState, type Toast } from '@/base';
import type { Face, ImApiService } from '@/service';
import { type ChatMemberCache, groupIdOf } from '@/session';
import { dayText } from '@/ui';

interface Asked {
  category?: string;
  keyword?: string;
  timeFrom?: string;
  timeTo?: string;
}

interface ConversationSearchState {
  text: string;
  /** What the results were chosen by, unless that was a text. */
  label: string;
  loading: boolean;
  /** The last search found out nothing, not even that there is nothing. */
  hasFailed: boolean;
  results: readonly JsonMap[];
  /** The text that the results hold. */
  keyword: string;
  members: ReadonlyMap<number, Face>;
}

interface ConversationSearchParts {
  clock: Clock;
  api: Pick<ImApiService, 'conversationSearch'>;
  members: Pick<ChatMemberCache, 'ensureDiskLoaded' | 'loadSync'>;
  toast: Toast;
  pickDay: () => Promise<Date | undefined>;
}

const typingPauseMs = 280;
const dayMs = 86_400_000;
const nothing = { label: '', loading: false, hasFailed: false, results: [], keyword: '' };

/** Of these the service keeps no record to search. */
const emptyCategories = new Set(['交易', '小程序', '短视频']);

/** The messages of one chat: by words while the user types, by kind, or by day. */
export class ConversationSearch extends PageState<ConversationSearchState> {
  /** Grows with whatever makes an answer that is still to come out of date. */
  private turn = 0;
  private cancelTimer = (): void => {};

  constructor(
    private readonly conversationId: string,
    private readonly parts: ConversationSearchParts,
  ) {
    super({ ...nothing, text: '', members: new Map() });
  }

  override enter(): void {
    super.enter();
    if (groupIdOf(this.conversationId)) void this.loadMembers();
  }

  override leave(): void {
    super.leave();
    this.forgetWishes();
  }

  /** The results of before stay until the new ones are there. */
  type(text: string): void {
    this.update({ text });
    const keyword = text.trim();
    if (!keyword) return this.clear();
    this.forgetWishes();
    // From the first letter on: an empty list would else say for a moment that there is nothing.
    this.update({ label: '', loading: true, hasFailed: false });
    this.cancelTimer = this.parts.clock.after(typingPauseMs, () => void this.run({ keyword }));
  }

  async submit(): Promise<void> {
    const keyword = this.state.text.trim();
    if (keyword) await this.run({ keyword });
    else this.clear();
  }

  clear(): void {
    this.forgetWishes();
    this.update(nothing);
  }

  async choose(category: string): Promise<void> {
    this.forgetWishes();
    this.update({ text: '', loading: false });
    if (category === '日期') return this.chooseDay();
    if (emptyCategories.has(category)) return this.update({ ...nothing, label: category });
    await this.run({ category }, category);
  }

  private async chooseDay(): Promise<void> {
    const { turn } = this;
    const day = await this.parts.pickDay();
    if (!day || !this.isShown || turn !== this.turn) return;
    const start = new Date(day.getFullYear(), day.getMonth(), day.getDate());
    const end = new Date(start.getTime() + dayMs - 1);
    await this.run({ timeFrom: start.toISOString(), timeTo: end.toISOString() }, dayText(start));
  }

  private async run(asked: Asked, label?: string): Promise<void> {
    this.forgetWishes();
    const { turn } = this;
    this.update({ loading: true, hasFailed: false, ...(label && { label }) });
    try {
      const { conversationId } = this;
      const results = await this.parts.api.conversationSearch({ conversationId, ...asked });
      if (turn === this.turn) this.update({ results, keyword: asked.keyword ?? '', loading: false });
    } catch (error) {
      if (turn !== this.turn) return;
      this.update({ loading: false, hasFailed: true, results: [], keyword: '' });
      this.parts.toast(errorText(error), longToastMs);
    }
  }

  private forgetWishes(): void {
    this.turn++;
    this.cancelTimer();
  }

  private async loadMembers(): Promise<void> {
    const { members } = this.parts;
    await members.ensureDiskLoaded(this.conversationId).catch(() => {});
    this.update({ members: members.loadSync(this.conversationId) });
  }
}
