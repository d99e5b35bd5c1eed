/*
 * Keeps the state of the picker: the loaded favourites, a chosen kind and a search. Loading drops
 * the kinds that are never forwarded before the list reaches the state, and `listed` narrows what
 * is left by kind and words whenever it is read. So neither a tab nor a search asks the service
 * again.
 */
import type { ImApiService } from '@/service';
import { LoadingState } from '@/ui';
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
export class FavoritePick extends LoadingState<FavoritePickState> {
  constructor(private readonly api: Pick<ImApiService, 'favoriteList'>) {
    super({ items: [], isLoading: true, hasFailed: false, filter: '全部', query: null });
  }

  get listed(): readonly Favorite[] {
    const { items, filter, query } = this.state;
    const words = query?.trim().toLowerCase();
    return items.filter((item) => passes(item, filter) && (!words || matches(item, words)));
  }

  load = (): Promise<boolean> =>
    this.loadWith(async () => ({
      items: (await this.api.favoriteList(100)).filter((item) => !neverForwarded.includes(kindOf(item))),
    }));

  choose(filter: FavoritePickState['filter']): void {
    this.update({ filter });
  }

  search(query: string | null): void {
    this.update({ query });
  }
}

/**
 * For these kinds an address in the text doesn't make a link card.
 */
const neverLinks = ['file', 'image', 'video', 'chat_history'];
const neverNotes = [...neverLinks, 'voice', 'user_card'];

export function isLinkCard(item: Favorite): boolean {
  const kind = kindOf(item);
  return !neverLinks.includes(kind) && (kind === 'link' || /https?:\/\//i.test(textOfFavorite(item)));
}

/**
 * A `voice` or `user_card` without an address in its text shows under 全部 only, as `neverNotes`
 * keeps it out of 笔记.
 */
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
