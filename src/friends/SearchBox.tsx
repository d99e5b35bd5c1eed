import { SearchIcon } from '@/ui';
import css from './friends.module.css';

/** Looks like a search field and leads to the page that has one. */
export function SearchBox({ onTap }: { onTap: () => void }) {
  return (
    <button type="button" className={css.searchBox} onClick={onTap}>
      <SearchIcon size={18} />
      搜索澜朵号/手机号
    </button>
  );
}
