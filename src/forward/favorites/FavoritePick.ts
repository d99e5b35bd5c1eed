import { errorText, longToastMs, PageState, type Toast } from '@/base';
import type { ImApiService } from '@/service';
import { neverForwarded } from '../content/FavoriteForward';
import { type Favorite, kindOf, matches, textOfFavorite } from './favorite';

export const filters = ['全部', '笔记', '图片与视频', '链接', '文件', '聊天记录'] as const;

interface FavoritePickState {
  items: readonly Favorite[];
  isLoading: boolean;
  /** The last answer was none, so there may be others. */
  hasFailed: boolean;
  filter: (typeof filters)[number];
  /** What is searched for; null while nothing is. */
  query: string | null;
}

/** The favourites that can be sent. */
export class FavoritePick extends PageState<FavoritePickState> {
  constructor(
    private readonly api: Pick<ImApiService, 'favoriteList'>,
    private readonly toast: Toast,
  ) {
    super({ items: [], isLoading: true, hasFailed: false, filter: '全部', query: null });
  }

  override enter(): void {
    super.enter();
    void this.load();
  }

  get listed(): readonly Favorite[] {
    const { items, filter, query } = this.state;
    const words = query?.trim().toLowerCase();
    return items.filter((item) => passes(item, filter) && (!words || matches(item, words)));
  }

  async load(): Promise<void> {
    this.update({ isLoading: true });
    try {
      const items = (await this.api.favoriteList(100)).filter(
        (item) => !neverForwarded.includes(kindOf(item)),
      );
      if (this.isShown) this.update({ items, isLoading: false, hasFailed: false });
    } catch (error) {
      if (!this.isShown) return;
      this.update({ isLoading: false, hasFailed: true });
      this.toast(errorText(error), longToastMs);
    }
  }

  choose(filter: FavoritePickState['filter']): void {
    this.update({ filter });
  }

  search(query: string | null): void {
    this.update({ query });
  }
}

const neverLinks = ['file', 'image', 'video', 'chat_history'];
const neverNotes = [...neverLinks, 'voice', 'user_card'];

export function isLinkCard(item: Favorite): boolean {
  const kind = kindOf(item);
  return !neverLinks.includes(kind) && (kind === 'link' || /https?:\/\//i.test(textOfFavorite(item)));
}

function passes(item: Favorite, filter: FavoritePickState['filter']): boolean {
  const kind = kindOf(item);
  switch (filter) {
    case '全部':
      return true;
    case '笔记':
      return !neverNotes.includes(kind) && !isLinkCard(item);
    case '图片与视频':
      return kind === 'image' || kind === 'video';
    case '链接':
      return isLinkCard(item);
    case '文件':
      return kind === 'file';
    case '聊天记录':
      return kind === 'chat_history';
  }
}
