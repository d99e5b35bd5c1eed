import type { SyntheticEvent } from 'react';

/** For a field that can't be seen, under boxes that fill one after another: digits only come and go at the end. */
export function keepCursorAtEnd({ currentTarget }: SyntheticEvent<HTMLInputElement>): void {
  const { selectionStart, selectionEnd, value } = currentTarget;
  if (selectionStart === selectionEnd && selectionEnd !== value.length)
    currentTarget.setSelectionRange(value.length, value.length);
}
