import { clamp, errorText, Store } from '@/base';
import { type ChatPickedImage, hasOriginal, pickedFrom, type Selection } from './ChatPickedImage';
import { albumPageSize, type PhotoAsset, type PhotoLibrary } from './PhotoLibrary';

interface AlbumState {
  readonly isLoading: boolean;
  readonly error: string;
  readonly assets: readonly PhotoAsset[];
  /** How many the whole album has. */
  readonly total: number;
  readonly selection: Selection;
  /** The grid's switch for sending pictures as they were taken. */
  readonly isOriginal: boolean;
}

/** The album on display, and what has been chosen from it. */
export class AlbumStore extends Store<AlbumState> {
  readonly limit: number;
  private isLoadingMore = false;

  constructor(
    readonly library: PhotoLibrary,
    limit: number,
    private readonly toast: (text: string) => void,
  ) {
    super({ isLoading: true, error: '', assets: [], total: 0, selection: new Map(), isOriginal: false });
    this.limit = clamp(limit, 1, 99);
  }

  /** Whatever the user has chosen on the way here is selected from the start. */
  async load(chosenIds: readonly string[] = []): Promise<void> {
    const { library } = this;
    try {
      if (!(await library.requestAccess())) throw new Error('需要相册权限才能选择图片和视频');
      const total = await library.count();
      if (total === undefined) throw new Error('相册为空');
      const assets = await library.page(0);
      this.update({ isLoading: false, error: '', assets, total });
      this.select(chosenIds);
    } catch (error) {
      this.update({ isLoading: false, error: errorText(error) });
    }
  }

  get hasMore(): boolean {
    return this.state.assets.length < this.state.total;
  }

  readonly loadMore = async (): Promise<void> => {
    if (this.isLoadingMore || this.state.isLoading || !this.hasMore) return;
    this.isLoadingMore = true;
    try {
      const page = await this.library.page(Math.trunc(this.state.assets.length / albumPageSize));
      this.update({ assets: [...this.state.assets, ...page] });
    } catch {
      // Scrolling on tries again.
    } finally {
      this.isLoadingMore = false;
    }
  };

  /** For a library that can't list the device's pictures: the user fetches more of them. */
  async choose(): Promise<void> {
    const chosen = await this.library.choose?.(false);
    if (chosen?.length) await this.load(chosen);
  }

  toggle(asset: PhotoAsset): void {
    const selection = toggled(this.state.selection, asset, this.limit, this.toast);
    if (selection) this.update({ selection });
  }

  toggleOriginal(): void {
    const isOriginal = !this.state.isOriginal;
    this.update({ isOriginal, selection: withOriginal(this.state.selection, isOriginal) });
  }

  /** Takes over what was chosen and edited elsewhere. */
  adopt(selection: Selection): void {
    const isOriginal = [...selection.values()].some((item) => item.original && hasOriginal(item));
    this.update({ selection, isOriginal });
  }

  /** What is to be sent, in the order of choosing. */
  picked(): readonly ChatPickedImage[] {
    const { selection, isOriginal } = this.state;
    return [...(isOriginal ? withOriginal(selection, true) : selection).values()];
  }

  private select(ids: readonly string[]): void {
    const { assets, selection } = this.state;
    const next = new Map(selection);
    for (const id of ids) {
      const asset = assets.find((other) => other.id === id);
      if (asset && next.size < this.limit) next.set(id, pickedFrom(asset));
    }
    if (ids.length > 0 && next.size < selection.size + ids.length) this.toast(limitText(this.limit));
    this.update({ selection: next });
  }
}

/** The selection with the asset put last or taken out. Nothing, and the user is told, when it is full. */
export function toggled(
  selection: Selection,
  asset: PhotoAsset,
  limit: number,
  toast: (text: string) => void,
): Selection | undefined {
  const next = new Map(selection);
  if (next.delete(asset.id)) return next;
  if (next.size < limit) return next.set(asset.id, pickedFrom(asset));
  toast(limitText(limit));
  return undefined;
}

const limitText = (limit: number) => `最多选择 ${limit} 个`;

function withOriginal(selection: Selection, original: boolean): Selection {
  return new Map(
    [...selection].map(([id, item]) => [id, hasOriginal(item) ? { ...item, original } : item] as const),
  );
}
