import { useStore } from '@/base';
import { ChevronDownIcon, CloseIcon, SearchIcon } from '@/ui';
import css from './ChatLocationPickPage.module.css';
import type { ChatLocationPickPageState } from './ChatLocationPickPageState';

export function PlaceSearch({ places }: { places: ChatLocationPickPageState }) {
  const query = useStore(places, (state) => state.query);
  return (
    <>
      <ChevronDownIcon size={18} className={css.mark} />
      <div className={css.search}>
        <SearchIcon size={18} />
        <input
          type="text"
          inputMode="search"
          enterKeyHint="search"
          placeholder="搜索地点"
          aria-label="搜索地点"
          value={query}
          onChange={({ target, nativeEvent }) =>
            places.setQuery(target.value, (nativeEvent as InputEvent).isComposing)
          }
          onCompositionEnd={({ currentTarget }) => places.setQuery(currentTarget.value)}
        />
        {query && (
          <button type="button" aria-label="清空" onClick={() => places.setQuery('')}>
            <CloseIcon size={16} />
          </button>
        )}
      </div>
    </>
  );
}
