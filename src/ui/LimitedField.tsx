import { type ComponentProps, useRef } from 'react';

type Field = HTMLInputElement | HTMLTextAreaElement;

interface LimitedFieldProps
  extends Omit<ComponentProps<'textarea'>, 'onChange' | 'value' | 'ref' | 'maxLength'> {
  value: string;
  max: number;
  /** What counts as one character: a code point unless told otherwise. */
  split?: (text: string) => string[];
  onChange: (value: string) => void;
  isMultiline?: boolean;
  /** Of a field with one line. */
  type?: 'text' | 'password';
  ref?: (field: Field | null) => void;
}

/**
 * A text field that takes no more than `max` characters. A text that was longer from the start may only get shorter.
 * The browser's own limit counts an emoji twice, and so would stop earlier.
 */
export function LimitedField(props: LimitedFieldProps) {
  const { max, split = codePointsOf, onChange, isMultiline = false, ...rest } = props;
  const beforeComposing = useRef<string>(null);
  const take = (field: Field) => {
    const before = beforeComposing.current ?? rest.value;
    beforeComposing.current = null;
    dropExcess(field, Math.max(max, split(before).length), split);
    onChange(field.value);
  };
  const shared = {
    ...rest,
    // A word that is being composed may be longer than what becomes of it.
    onChange: (event: { target: Field; nativeEvent: Event }) => {
      if ((event.nativeEvent as InputEvent).isComposing) onChange(event.target.value);
      else take(event.target);
    },
    onCompositionStart: () => {
      beforeComposing.current = rest.value;
    },
    onCompositionEnd: (event: { currentTarget: Field }) => take(event.currentTarget),
  };
  if (isMultiline) return <textarea {...shared} />;
  return <input type="text" {...(shared as object)} />;
}

const codePointsOf = (text: string) => [...text];

/** Takes away the last of what was just written, and leaves what stands behind the cursor. */
function dropExcess(field: Field, max: number, split: (text: string) => string[]): void {
  const excess = split(field.value).length - max;
  if (excess <= 0) return;
  const cursor = field.selectionStart ?? field.value.length;
  const kept = split(field.value.slice(0, cursor)).slice(0, -excess).join('');
  field.value = kept + field.value.slice(cursor);
  field.setSelectionRange(kept.length, kept.length);
}
