/*
 * Draws a search field with a clear button and room for a page's own elements on either side. The
 * text belongs to the parent: typing and clearing both report through onChange, and the field
 * shows whatever value comes back. Submitting the form calls onSubmit.
 */
import { type FormEvent, type ReactNode, useEffect, useRef } from 'react';
import { CloseIcon, SearchIcon } from '@/ui';
import css from './SearchBar.module.css';

interface SearchBarProps {
  hint: string;
  value: string;
  onChange: (value: string) => void;
  /** The keyboard's search key. */
  onSubmit: () => void;
  before?: ReactNode;
  after?: ReactNode;
}

/** Stands in place of a page's app bar. */
export function SearchBar({ hint, value, onChange, onSubmit, before, after }: SearchBarProps) {
  const field = useRef<HTMLInputElement>(null);
  // After the page's first picture, so that the keyboard doesn't hold it up.
  useEffect(() => field.current?.focus({ preventScroll: true }), []);

  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    onSubmit();
  };
  // The clear button vanishes once the value is empty, so focus goes back to the field and typing
  // can go on.
  const clear = () => {
    onChange('');
    field.current?.focus();
  };
  return (
    <header className={css.bar}>
      {before}
      <form className={css.box} onSubmit={submit}>
        <SearchIcon size={18} />
        <input
          ref={field}
          type="search"
          enterKeyHint="search"
          autoComplete="off"
          placeholder={hint}
          aria-label={hint}
          value={value}
          onChange={(event) => onChange(event.target.value)}
        />
        {value && (
          <button type="button" aria-label="清空" onClick={clear}>
            <CloseIcon size={16} />
          </button>
        )}
      </form>
      {after}
    </header>
  );
}
