/*
 * Lays out settings-style form lines: a label with its content, and a text input to stand in it.
 * The input shares its Enter handling with the icon-led field.
 */
import type { ComponentProps, ReactNode } from 'react';
import { type FieldText, useFieldText } from '@/ui';
import { onEnter } from './Field';
import css from './FormRow.module.css';

/** One line of a card: what it is at the left, its value at the right. */
export function FormRow({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className={css.row}>
      <span className={css.label}>{label}</span>
      {children}
    </div>
  );
}

interface FormInputProps extends FieldText, Omit<ComponentProps<'input'>, keyof FieldText> {
  /**
   * Required here, unlike in Field: Enter doesn't move to the next input but runs this.
   */
  onDone: () => void;
}

/**
 * Callers may override the defaults above the spread, but not the class, the value handling or the
 * key handler below it.
 */
export function FormInput({ onDone, value, max, read, onChange, ...input }: FormInputProps) {
  const text = useFieldText({ value, max, read, onChange });
  return (
    <input
      type="text"
      autoCapitalize="off"
      autoCorrect="off"
      spellCheck={false}
      aria-label={input.placeholder}
      enterKeyHint="done"
      {...input}
      className={css.input}
      {...text}
      onKeyDown={(event) => onEnter(event, onDone)}
    />
  );
}
