/*
 * Shows the favourites with a search and tabs, or, while several are being chosen, with a count in
 * the title and a bar of actions below. Which of the two it is depends only on whether `selected`
 * in the `FavoritesStore` is null. Cards, tabs and bar all work on that one store, and the page
 * renders from its state. Messages of the store come out as toasts through the function given to
 * it here.
 */
import { usePageState, useStore } from '@/base';
import { VemoMessageMenuIcon } from '@/composer';
import { imApi } from '@/service';
import {
  AppBarButton,
  ChevronDownIcon,
  FolderIcon,
  NoRows,
  Page,
  PlusCircleIcon,
  showVemoConfirmDialog,
  TrashIcon,
  VemoEmpty,
  VemoPullRefresh,
  VemoToast,
} from '@/ui';
import { FavoriteCard } from './FavoriteCard';
import css from './FavoritesPage.module.css';
import { FavoritesStore, filters } from './FavoritesStore';
import { idOf } from './favorite';
import { forwardFavorites } from './favoriteActions';
import { SearchBar } from './SearchBar';

/** What the user has kept of messages. */
export default function FavoritesPage() {
  // The store knows nothing of the toasts on screen; it gets a function with a text and a
  // duration, which a test can replace.
  const favorites = usePageState(
    () => new FavoritesStore(imApi, (message, durationMs) => VemoToast.show(message, durationMs)),
  );
  const { items, isLoading, hasFailed, filter, query, selected } = useStore(favorites, (state) => state);
  const { listed } = favorites;
  // Pulling down loads nothing while favourites are being chosen. The `listed` text differs by
  // kind and trimmed words, so a blank typed at the end of the search leaves it the same.
  const list = (
    <VemoPullRefresh
      onRefresh={async () => !selected && favorites.load()}
      listed={`${filter} ${query?.trim() ?? ''}`}
    >
      {listed.length > 0 ? (
        <ul className={css.list}>
          {listed.map((item) => (
            <li key={idOf(item)}>
              <FavoriteCard item={item} favorites={favorites} />
            </li>
          ))}
        </ul>
      ) : (
        <div className={css.empty}>
          <VemoEmpty
            icon={FolderIcon}
            title={items.length > 0 ? '没有相关内容' : '暂无收藏'}
            sub={items.length > 0 ? undefined : '长按聊天消息可添加收藏'}
          />
        </div>
      )}
    </VemoPullRefresh>
  );
  // An empty selection is still a selection: with the last one unticked the title says 已选择 0 项 and
  // the bar stays. The search bar and tabs are hidden then, but their kind and words still decide
  // which favourites are listed.
  return (
    <Page
      title={selected ? `已选择 ${selected.length} 项` : '收藏'}
      leading={
        selected ? <AppBarButton onClick={() => favorites.stopSelecting()}>取消</AppBarButton> : undefined
      }
      actions={
        !selected && (
          <AppBarButton
            aria-label="添加"
            title="添加"
            onClick={() => VemoToast.showSnackBar('请长按聊天消息进行收藏')}
          >
            <PlusCircleIcon />
          </AppBarButton>
        )
      }
      bodyClassName={css.body}
      footer={selected && <SelectionBar favorites={favorites} />}
    >
      {!selected && (
        <>
          <SearchBar query={query} hint="搜索" onSearch={(text) => favorites.search(text)} />
          {query === null && (
            <div className={css.filters} role="tablist">
              {filters.map((label, index) => (
                <button
                  key={label}
                  type="button"
                  role="tab"
                  aria-selected={index === filter}
                  onClick={() => favorites.choose(index)}
                >
                  {label}
                </button>
              ))}
              <span className={css.more}>
                <ChevronDownIcon size={14} />
              </span>
            </div>
          )}
        </>
      )}
      <div className={css.scroller}>
        {items.length > 0 ? (
          list
        ) : (
          <NoRows isLoading={isLoading} hasFailed={hasFailed} retry={() => void favorites.load()}>
            {list}
          </NoRows>
        )}
      </div>
    </Page>
  );
}

function SelectionBar({ favorites }: { favorites: FavoritesStore }) {
  // Counts the chosen ids, not the favourites in view. After a deletion that stopped halfway it
  // can be higher than the number of `selectedItems`.
  const count = useStore(favorites, (state) => state.selected?.length ?? 0);
  const remove = async () => {
    const isSure = await showVemoConfirmDialog({
      title: '删除收藏',
      message: `确定删除已选的 ${count} 条收藏吗？`,
      confirmLabel: '删除',
      confirmColor: 'var(--vemo-badge)',
    });
    // Errors are reported by the store, so nothing has to be caught here.
    if (isSure) await favorites.deleteSelected();
  };
  // Forwarding leaves the selection as it is, while a deletion that succeeds ends it.
  return (
    <div className={css.bar} role="toolbar" aria-label="已选收藏">
      <button
        type="button"
        disabled={count === 0}
        onClick={() => void forwardFavorites(favorites.selectedItems)}
      >
        <VemoMessageMenuIcon id="forward" size={28} />
        转发
      </button>
      <button type="button" className={css.delete} disabled={count === 0} onClick={() => void remove()}>
        <TrashIcon size={28} />
        删除
      </button>
    </div>
  );
}
