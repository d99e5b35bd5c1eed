import { errorText, type JsonMap, PageState, textOf } from '@/base';
import { albumDay } from '../model/momentTimes';

interface AlbumState {
  /** The newest first. */
  readonly moments: readonly JsonMap[];
  /** Empty for the default cover. */
  readonly coverUrl: string;
  readonly isLoading: boolean;
  /** The user doesn't see this person's moments. */
  readonly isHidden: boolean;
}

interface AlbumParts {
  isHidden: () => boolean;
  loadCover: () => Promise<string>;
  loadMoments: () => Promise<JsonMap[]>;
  toast: (text: string) => void;
}

/** The moments of one person. */
export class MomentAlbum extends PageState<AlbumState> {
  constructor(private readonly parts: AlbumParts) {
    super({ moments: [], coverUrl: '', isLoading: true, isHidden: false });
  }

  override enter(): void {
    super.enter();
    void this.load();
  }

  async load(): Promise<void> {
    const { isHidden, loadCover, loadMoments, toast } = this.parts;
    if (isHidden()) return this.update({ isHidden: true, isLoading: false, moments: [] });
    this.update({ isLoading: true });
    try {
      const [coverUrl, moments] = await Promise.all([loadCover(), loadMoments()]);
      this.update({ coverUrl, moments, isHidden: false });
    } catch (error) {
      if (this.isShown) toast(errorText(error));
    }
    this.update({ isLoading: false });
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
