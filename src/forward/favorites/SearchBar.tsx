/*
 * Shows a button while `query` is null and a field otherwise; the parent holds the value.
 */
import { SearchField, SearchIcon } from '@/ui';
import css from './SearchBar.module.css';

interface SearchBarProps {
  /** Null while nothing is searched for. */
  query: string | null;
  hint: string;
  onSearch: (query: string | null) => void;
}

/** A field that opens with a tap. */
export function SearchBar({ query, hint, onSearch }: SearchBarProps) {
  // An empty string means an open field with nothing typed yet, so this must compare with null: a
  // test for falsy would close the field when its text is cleared.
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
      <SearchField className={css.open} on="page" hint={hint} value={query} onChange={onSearch} takesFocus />
      <button type="button" className={css.cancel} onClick={() => onSearch(null)}>
        取消
      </button>
    </div>
  );
}
