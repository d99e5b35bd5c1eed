import { nav } from '@/nav';
import { type IconView, Sheet } from '@/ui';
import css from './showChoices.module.css';

interface Choice<Value> {
  value: Value;
  label: string;
  icon?: IconView;
  isRed?: boolean;
}

/** A sheet with one row for each choice. None when the user left without one. */
export function showChoices<Value extends string>(
  label: string,
  choices: readonly (Choice<Value> | false)[],
): Promise<Value | undefined> {
  return nav.show<Value>(
    'sheet',
    (close) => (
      <Sheet>
        {choices.map((choice) => {
          if (!choice) return null;
          const { value, label, icon: Icon, isRed } = choice;
          return (
            <button
              key={value}
              type="button"
              className={`${css.row} ${isRed ? css.red : ''}`}
              onClick={() => close(value)}
            >
              {Icon && <Icon />}
              {label}
            </button>
          );
        })}
        <button type="button" className={`${css.row} ${css.cancel}`} onClick={() => close()}>
          取消
        </button>
      </Sheet>
    ),
    { label },
  );
}
