/*
 * Holds the loaded favourites with the kind, the search and the selection, and carries out changes
 * through the service. A change of a star or of tags is merged into the list once the service has
 * answered, whereas deleting loads the list again. The work on the service runs through `attempt`,
 * which turns an error into a toast. As the page may close during a request, `isShown` is checked
 * after waiting and before touching the state.
 */
import { compareText, errorText, longToastMs, type Toast, textOf } from '@/base';
import { type ImApiService, unlessGone } from '@/service';
import { sessionEpoch } from '@/session';
import { LoadingState } from '@/ui';
import { type Favorite, idOf, kindOf, matches, textOfFavorite } from './favorite';

export const filters = ['最近使用', '文件', '链接', '图片与视频'] as const;

interface FavoritesState {
  /** In the service's order until a star has changed. */
  items: readonly Favorite[];
  isLoading: boolean;
  /** The last answer was none, so there may be others. */
  hasFailed: boolean;
  filter: number;
  /** What is searched for; null while nothing is. */
  query: string | null;
  /** The ids in the order of choosing; null while nothing is being chosen. */
  selected: readonly string[] | null;
}

/**
 * Only what is used of the service, so that a test can pass three functions.
 */
type Api = Pick<ImApiService, 'favoriteList' | 'updateFavorite' | 'deleteFavorite'>;

/** The favourites page: what the user has kept, and what can be done with it. */
export class FavoritesStore extends LoadingState<FavoritesState> {
  constructor(
    private readonly api: Api,
    private readonly toast: Toast,
  ) {
    super({ items: [], isLoading: true, hasFailed: false, filter: 0, query: null, selected: null });
  }

  get listed(): readonly Favorite[] {
    const { items, filter, query } = this.state;
    const words = query?.trim().toLowerCase();
    return items.filter((item) => passes(item, filter) && (!words || matches(item, words)));
  }

  load = (): Promise<boolean> => this.loadWith(async () => ({ items: await this.api.favoriteList() }));

  choose(filter: number): void {
    this.update({ filter });
  }

  search(query: string | null): void {
    this.update({ query });
  }

  toggleStar(item: Favorite): Promise<void> {
    // A missing star counts as none, so the first toggle sets it.
    const starred = item.starred !== true;
    return this.attempt(async () => {
      const reply = await this.api.updateFavorite(idOf(item), { starred });
      if (!this.isShown) return;
      // The value that was asked for goes last and wins over the one in the reply.
      this.merge(item, { ...reply, starred });
      // Sorting works in place, hence the copy: the array in the state must not change.
      this.update({ items: [...this.state.items].sort(byStarAndTime) });
      this.say(starred ? '已加星标' : '已取消星标');
    });
  }

  saveTags(item: Favorite, text: string): Promise<void> {
    // Blanks are dropped before the cut, so they don't use up the eight: ` 一，二,三  四 5 6 7 8 9`
    // becomes 一, 二, 三, 四, 5, 6, 7, 8. An empty text gives no tags and so clears them.
    const tags = text
      .split(/[\s,，]+/)
      .filter(Boolean)
      .slice(0, 8);
    return this.attempt(async () => {
      const reply = await this.api.updateFavorite(idOf(item), { tags });
      if (!this.isShown) return;
      this.merge(item, { ...reply, tags });
      this.say('标签已更新');
    });
  }

  delete(item: Favorite): Promise<void> {
    return this.attempt(async () => {
      await this.remove(idOf(item));
      if (this.isShown) await this.load();
    });
  }

  // Choosing several

  select(item: Favorite): void {
    // A favourite without an id starts an empty selection, since nothing could be deleted by it.
    this.update({ selected: [idOf(item)].filter(Boolean) });
  }

  toggle(item: Favorite): void {
    const id = idOf(item);
    const { selected } = this.state;
    if (!selected || !id) return;
    this.update({
      selected: selected.includes(id) ? selected.filter((other) => other !== id) : [...selected, id],
    });
  }

  stopSelecting(): void {
    this.update({ selected: null });
  }

  /**
   * In the order of the list, not of choosing, and without those that the kind or the search
   * hides.
   */
  get selectedItems(): readonly Favorite[] {
    return this.listed.filter((item) => this.state.selected?.includes(idOf(item)));
  }

  /** One after another, up to the first that fails. */
  async deleteSelected(): Promise<void> {
    const ids = this.state.selected ?? [];
    // Ids belong to one session. If it changes between two deletions, the rest is left alone and
    // the page isn't touched.
    const epoch = sessionEpoch();
    let isDone = false;
    await this.attempt(async () => {
      for (const id of ids) {
        if (epoch !== sessionEpoch()) return;
        await this.remove(id);
      }
      isDone = true;
    });
    if (!this.isShown || epoch !== sessionEpoch()) return;
    // After a failure the selection stays for another try. The list is loaded either way, since
    // some may be gone already.
    if (isDone) this.stopSelecting();
    await this.load();
    if (isDone && this.isShown) this.say(`已删除 ${ids.length} 条`);
  }

  /**
   * One that is gone already counts as deleted, so a second try gets past those of the first.
   */
  private remove(id: string): Promise<void> {
    return this.api.deleteFavorite(id).catch(unlessGone);
  }

  /**
   * Takes the current list rather than the one from before the request, and changes the favourite
   * with the same id.
   */
  private merge(item: Favorite, changes: Favorite): void {
    const id = idOf(item);
    this.update({
      items: this.state.items.map((other) => (idOf(other) === id ? { ...other, ...changes } : other)),
    });
    // A list that was asked for before doesn't have the changes.
    if (this.state.isLoading) void this.load();
  }

  /**
   * Its promise doesn't reject when the work fails, so callers learn of success only by what the
   * work itself sets, as `isDone` does.
   */
  private async attempt(work: () => Promise<void>): Promise<void> {
    try {
      await work();
    } catch (error) {
      if (this.isShown) this.say(errorText(error));
    }
  }

  private say(text: string): void {
    this.toast(text, longToastMs);
  }
}

function isLink(item: Favorite): boolean {
  return item.msg_type === 'link' || /https?:\/\//.test(textOfFavorite(item));
}

/**
 * The number is the index in `filters`, so their order matters here. 0 lets everything pass.
 */
function passes(item: Favorite, filter: number): boolean {
  const kind = kindOf(item);
  if (filter === 1) return kind === 'file';
  if (filter === 2) return isLink(item);
  return filter !== 3 || kind === 'image' || kind === 'video';
}

/**
 * Starred first, then the newest. With times 3, 2, 1 and 0, a star on the third gives the order
 * third, first, second, fourth.
 */
function byStarAndTime(a: Favorite, b: Favorite): number {
  const stars = Number(b.starred === true) - Number(a.starred === true);
  return stars || compareText(textOf(b.created_at), textOf(a.created_at));
}
