/*
 * Shows the favourites that can be sent and hands the chosen one back to whoever opened the page.
 * The state lives in a `FavoritePick`; the search bar and the tabs change it, and the page renders
 * again with a new `listed`. A tap on a card first asks for confirmation in a sheet, and only a
 * yes closes the page with the favourite. 取消 closes it without a value, so the opener must expect
 * none.
 */
import { usePageState, useStore } from '@/base';
import { nav, usePage } from '@/nav';
import { vibration } from '@/platform';
import { imApi } from '@/service';
import { AppBarButton, FolderIcon, NoRows, Page, VemoEmpty, VemoPullRefresh } from '@/ui';
import { FavoritePick, filters } from './FavoritePick';
import css from './FavoritePickPage.module.css';
import pageCss from './FavoritesPage.module.css';
import { type Favorite, idOf } from './favorite';
import { PickCard } from './PickCard';
import { SearchBar } from './SearchBar';

/** Chooses a favourite to send; see the route. */
export default function FavoritePickPage({ targetName }: { targetName: string }) {
  const page = usePage<Favorite>();
  const pick = usePageState(() => new FavoritePick(imApi));
  const { items, isLoading, hasFailed, filter, query } = useStore(pick, (state) => state);
  // A getter over the same state, so it is current only because the subscription above renders the
  // page again.
  const { listed } = pick;

  const choose = async (item: Favorite) => {
    vibration.vibrate(8);
    // After a no the page stays open for another choice.
    if (await askToSend(targetName)) page.close(item);
  };

  // `items` is what was loaded and `listed` what passes the kind and the search. Comparing them
  // tells a search without a match from having no favourites.
  const list = (
    <VemoPullRefresh onRefresh={() => pick.load()} listed={`${filter} ${query?.trim() ?? ''}`}>
      {listed.length > 0 ? (
        <ul className={pageCss.list}>
          {listed.map((item) => (
            <li key={idOf(item)}>
              <PickCard item={item} onPick={() => void choose(item)} />
            </li>
          ))}
        </ul>
      ) : (
        <div className={pageCss.empty}>
          <VemoEmpty
            icon={FolderIcon}
            title={items.length > 0 ? '无匹配内容' : '暂无收藏'}
            sub={items.length > 0 ? '试试换个关键词或分类' : '长按聊天消息可添加收藏'}
          />
        </div>
      )}
    </VemoPullRefresh>
  );
  // The tabs go while a search is open, yet the chosen kind still applies to its results.
  return (
    <Page
      title="选择收藏"
      leading={<AppBarButton onClick={() => page.close()}>取消</AppBarButton>}
      bodyClassName={pageCss.body}
    >
      <SearchBar query={query} hint="搜索收藏" onSearch={(text) => pick.search(text)} />
      {query === null && (
        <div className={pageCss.filters} role="tablist">
          {filters.map((label) => (
            <button
              key={label}
              type="button"
              role="tab"
              aria-selected={label === filter}
              onClick={() => pick.choose(label)}
            >
              {label}
            </button>
          ))}
        </div>
      )}
      <div className={pageCss.scroller}>
        {items.length > 0 ? (
          list
        ) : (
          <NoRows isLoading={isLoading} hasFailed={hasFailed} retry={() => void pick.load()}>
            {list}
          </NoRows>
        )}
      </div>
    </Page>
  );
}

/**
 * A name of blanks only is shown as 对方.
 */
async function askToSend(targetName: string): Promise<boolean> {
  const isSure = await nav.show<boolean>(
    'sheet',
    (close) => (
      <div className={css.sheet}>
        <div className={css.box}>
          <p>发送给 {targetName.trim() || '对方'}</p>
          <button type="button" className={css.send} onClick={() => close(true)}>
            发送
          </button>
        </div>
        <div className={css.box}>
          <button type="button" onClick={() => close(false)}>
            取消
          </button>
        </div>
      </div>
    ),
    { label: '发送收藏' },
  );
  // A sheet that closes without an answer counts as a no.
  return isSure === true;
}
