import { CloseIcon, SearchIcon } from '@/ui';
import css from './SearchBar.module.css';

interface SearchBarProps {
  /** Null while nothing is searched for. */
  query: string | null;
  hint: string;
  onSearch: (query: string | null) => void;
}

/** A field that opens with a tap. */
export function SearchBar({ query, hint, onSearch }: SearchBarProps) {
  if (query === null)
    return (
      <div className={css.bar}>
        <button type="button" className={css.closed} onClick={() => onSearch('')}>
          <SearchIcon size={18} />
          搜索
        </button>
      </div>
    );
  return (
    <div className={css.bar}>
      <label className={css.open}>
        <SearchIcon size={18} />
        <input
          type="search"
          // biome-ignore lint/a11y/noAutofocus: it has just been opened to be written in.
          autoFocus
          placeholder={hint}
          aria-label={hint}
          value={query}
          onChange={(event) => onSearch(event.target.value)}
        />
        {query && (
          <button type="button" aria-label="清除" onClick={() => onSearch('')}>
            <CloseIcon size={16} />
          </button>
        )}
      </label>
      <button type="button" className={css.cancel} onClick={() => onSearch(null)}>
        取消
      </button>
    </div>
  );
}
