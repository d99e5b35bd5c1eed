import type { ComponentProps } from 'react';
import { type FieldText, useFieldText } from './useFieldText';

interface LimitedFieldProps
  extends FieldText,
    Omit<ComponentProps<'textarea'>, 'onChange' | 'value' | 'ref' | 'maxLength'> {
  max: number;
  isMultiline?: boolean;
  /** Of a field with one line. */
  type?: 'text' | 'password';
  ref?: (field: HTMLInputElement | HTMLTextAreaElement | null) => void;
}

/** A text field that takes no more than `max` characters. The browser's own limit counts an emoji twice. */
export function LimitedField(props: LimitedFieldProps) {
  const { value, max, split, read, onChange, isMultiline = false, ...rest } = props;
  const shared = { ...rest, ...useFieldText({ value, max, split, read, onChange }) };
  if (isMultiline) return <textarea {...shared} />;
  return <input type="text" {...(shared as object)} />;
}
