import { useRef, useState } from 'react';

type Field = HTMLInputElement | HTMLTextAreaElement;

export interface FieldText {
  value: string;
  /** How many characters the field takes. A text that was longer from the start may only get shorter. */
  max?: number;
  /** What counts as one character: a code point unless told otherwise. */
  split?: (text: string) => string[];
  /** What is kept of a text, such as its digits. The rest doesn't count. */
  read?: (text: string) => string;
  onChange: (value: string) => void;
}

/**
 * Keeps a field to what it takes, by these properties for it. While a word is being composed the field is left alone:
 * the word may be longer than what becomes of it, and browsers write one that is changed meanwhile twice.
 */
export function useFieldText({
  value,
  max = Number.POSITIVE_INFINITY,
  split = codePointsOf,
  read,
  onChange,
}: FieldText) {
  const beforeComposing = useRef<string>(null);
  /** What the field shows while its owner knows already how it reads. */
  const [composed, setComposed] = useState<string>();
  const take = (field: Field) => {
    const before = beforeComposing.current ?? value;
    beforeComposing.current = null;
    setComposed(undefined);
    if (read) keepOnly(field, read);
    dropExcess(field, Math.max(max, split(before).length), split);
    onChange(field.value);
  };
  return {
    value: composed ?? value,
    onChange: ({ target, nativeEvent }: { target: Field; nativeEvent: Event }) => {
      if (!(nativeEvent as InputEvent).isComposing) return take(target);
      if (read) setComposed(target.value);
      onChange(read ? read(target.value) : target.value);
    },
    onCompositionStart: () => {
      beforeComposing.current = value;
    },
    onCompositionEnd: ({ currentTarget }: { currentTarget: Field }) => take(currentTarget),
  };
}

const codePointsOf = (text: string) => [...text];

/** Does it before React would, which moves the cursor to the end. */
function keepOnly(field: Field, read: (text: string) => string): void {
  const kept = read(field.value);
  if (kept === field.value) return;
  const cursor = read(field.value.slice(0, field.selectionStart ?? undefined)).length;
  field.value = kept;
  field.setSelectionRange(cursor, cursor);
}

/** Takes away the last of what was just written, and leaves what stands behind the cursor. */
function dropExcess(field: Field, max: number, split: (text: string) => string[]): void {
  const excess = split(field.value).length - max;
  if (excess <= 0) return;
  const cursor = field.selectionStart ?? field.value.length;
  const kept = split(field.value.slice(0, cursor)).slice(0, -excess).join('');
  field.value = kept + field.value.slice(cursor);
  field.setSelectionRange(kept.length, kept.length);
}
