/*
 * Provides the icon-led text field of the sign-in forms, a password variant that can reveal its
 * text, and the handling of Enter that other inputs reuse. Enter either runs the field's onDone or
 * moves the focus on to the next input of the same form.
 */
import { type ComponentProps, type KeyboardEvent, type ReactNode, useState } from 'react';
import { EyeIcon, EyeOffIcon, type FieldText, type IconView, LockIcon, useFieldText } from '@/ui';
import css from './Field.module.css';

interface FieldProps extends FieldText, Omit<ComponentProps<'input'>, keyof FieldText | 'prefix'> {
  icon: IconView;
  prefix?: string;
  /** Stands at the end of the field. */
  end?: ReactNode;
  /** The keyboard's "done". Without it the keyboard leads to the next field. */
  onDone?: () => void;
}

/**
 * The order of the spreads matters: the caller's props override the defaults, such as type="text",
 * while the value handling from useFieldText and the key handler come last and can't be replaced.
 */
export function Field({ icon: Icon, prefix, end, onDone, value, max, read, onChange, ...input }: FieldProps) {
  const text = useFieldText({ value, max, read, onChange });
  return (
    <label className={css.field}>
      <Icon size={20} color="var(--vemo-muted-text)" />
      {prefix && <span className={css.prefix}>{prefix}</span>}
      <input
        type="text"
        autoCapitalize="off"
        autoCorrect="off"
        spellCheck={false}
        aria-label={input.placeholder}
        enterKeyHint={onDone ? 'done' : 'next'}
        {...input}
        {...text}
        onKeyDown={(event) => onEnter(event, onDone ?? (() => focusNext(event.currentTarget)))}
      />
      {end}
    </label>
  );
}

/**
 * The type and the end button follow the spread props, so the eye stays in charge of whether the
 * text is readable.
 */
export function PasswordField(props: Omit<FieldProps, 'icon' | 'end' | 'type'>) {
  const [isHidden, setHidden] = useState(true);
  return (
    <Field
      icon={LockIcon}
      {...props}
      type={isHidden ? 'password' : 'text'}
      end={
        <button
          type="button"
          className={css.eye}
          aria-label={isHidden ? '显示密码' : '隐藏密码'}
          onClick={() => setHidden(!isHidden)}
        >
          {isHidden ? <EyeOffIcon size={20} /> : <EyeIcon size={20} />}
        </button>
      }
    />
  );
}

/** A form's own reaction to the key would stop at a disabled button. */
export function onEnter(event: KeyboardEvent, run: () => void): void {
  // While an input method is composing, Enter confirms the suggested text and must not submit or
  // move on.
  if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
  event.preventDefault();
  run();
}

function focusNext(input: HTMLInputElement): void {
  // Outside a form the list is empty and nothing happens. On the last field the index runs past
  // the end, so the focus stays. Checkboxes are passed over.
  const fields = [...(input.form?.querySelectorAll<HTMLInputElement>('input:not([type="checkbox"])') ?? [])];
  fields[fields.indexOf(input) + 1]?.focus();
}
