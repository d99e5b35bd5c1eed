import { errorText, type JsonMap, PageState, textOf } from '@/base';
import type { MomentStore } from '../MomentStore';
import { albumDay } from '../model/momentTimes';
import { momentIdOf } from '../model/readMoment';

interface AlbumState {
  /** The newest first. */
  readonly moments: readonly JsonMap[];
  /** Empty for the default cover. */
  readonly coverUrl: string;
  readonly isLoading: boolean;
  /** The last answer didn't come. Without moments, it isn't known whether there are any. */
  readonly hasFailed: boolean;
  /** The user doesn't see this person's moments. */
  readonly isHidden: boolean;
}

interface AlbumParts {
  store: MomentStore;
  isHidden: () => boolean;
  loadCover: () => Promise<string>;
  loadMoments: () => Promise<JsonMap[]>;
  toast: (text: string) => void;
}

/** The moments of one person. */
export class MomentAlbum extends PageState<AlbumState> {
  private unsubscribe = () => {};

  constructor(private readonly parts: AlbumParts) {
    super({ moments: [], coverUrl: '', isLoading: true, hasFailed: false, isHidden: false });
  }

  override enter(): void {
    super.enter();
    const { store } = this.parts;
    let { published } = store.state;
    this.unsubscribe = store.subscribe(() => {
      const now = store.state;
      const moments = this.state.moments.filter((moment) => !now.gone.has(momentIdOf(moment)));
      if (moments.length < this.state.moments.length) this.update({ moments });
      if (now.published !== published) void this.load();
      ({ published } = now);
    });
    void this.load();
  }

  override leave(): void {
    super.leave();
    this.unsubscribe();
  }

  async load(): Promise<void> {
    const { store, isHidden, loadMoments, toast } = this.parts;
    if (isHidden()) return this.update({ isHidden: true, isLoading: false, moments: [] });
    if (this.state.moments.length === 0) this.update({ isLoading: true });
    void this.loadCover();
    try {
      const moments = await store.ask(loadMoments);
      this.update({ moments, isHidden: false, hasFailed: false });
    } catch (error) {
      this.update({ hasFailed: true });
      if (this.isShown) toast(errorText(error));
    }
    this.update({ isLoading: false });
  }

  private async loadCover(): Promise<void> {
    try {
      this.update({ coverUrl: await this.parts.loadCover() });
    } catch {
      // The old one stays.
    }
  }
}

/** The moments of each day, in their order. One without a time has no place in an album. */
export function groupByDay(moments: readonly JsonMap[], nowMs = Date.now()): Map<string, JsonMap[]> {
  const days = new Map<string, JsonMap[]>();
  for (const moment of moments) {
    const day = albumDay(textOf(moment.created_at), nowMs);
    if (day) days.set(day, [...(days.get(day) ?? []), moment]);
  }
  return days;
}
