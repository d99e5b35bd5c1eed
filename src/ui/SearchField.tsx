import { type FormEvent, useEffect, useRef } from 'react';
import { CloseIcon, SearchIcon } from './icons';
import css from './SearchField.module.css';

interface SearchFieldProps {
  hint: string;
  value: string;
  onChange: (value: string) => void;
  /** The keyboard's search key. */
  onSubmit?: () => void;
  /** Brings up the keyboard once the field shows. */
  takesFocus?: boolean;
  /** What lies around the field; it stands out from that. */
  on?: 'bar' | 'page';
  className?: string;
}

/** The one look of fields that search. */
export function SearchField({
  hint,
  value,
  onChange,
  onSubmit,
  takesFocus,
  on = 'bar',
  className = '',
}: SearchFieldProps) {
  const field = useRef<HTMLInputElement>(null);
  // After the first picture, so that the keyboard doesn't hold it up.
  useEffect(() => {
    if (takesFocus) field.current?.focus({ preventScroll: true });
  }, [takesFocus]);

  const submit = (event: FormEvent) => {
    event.preventDefault();
    onSubmit?.();
  };
  const clear = () => {
    onChange('');
    field.current?.focus();
  };
  return (
    <form className={`${css.box} ${className}`} data-on={on} onSubmit={submit}>
      <SearchIcon size={18} />
      <input
        ref={field}
        type="search"
        enterKeyHint="search"
        autoComplete="off"
        autoCapitalize="off"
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
  );
}
