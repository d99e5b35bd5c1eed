import type { ReactNode } from 'react';
import { AppBarButton, BackButton } from './AppBar';
import css from './SearchBar.module.css';
import { SearchField } from './SearchField';

interface SearchBarProps {
  hint: string;
  value: string;
  onChange: (value: string) => void;
  /** The keyboard's search key, and the button "搜索". */
  onSubmit?: () => void;
  isBusy?: boolean;
  /** Without it there is no back button. */
  onBack?: () => void;
  /** Stands in place of the button "搜索". */
  action?: ReactNode;
}

/** Stands in place of a page's app bar. */
export function SearchBar({ hint, value, onChange, onSubmit, isBusy, onBack, action }: SearchBarProps) {
  return (
    <header className={css.bar}>
      {onBack && <BackButton onClick={onBack} />}
      <SearchField
        className={css.field}
        hint={hint}
        value={value}
        onChange={onChange}
        onSubmit={onSubmit}
        takesFocus
      />
      {action ?? (
        <AppBarButton className={css.search} disabled={isBusy} onClick={onSubmit}>
          搜索
        </AppBarButton>
      )}
    </header>
  );
}
