/*
 * Builds a choice sheet from a list and resolves to the value of the tapped row.
 */
import { nav } from '@/nav';
import { type IconView, Sheet, SheetCancel, SheetChoice } from '@/ui';

interface Choice<Value> {
  /**
   * Also the row's React key, so no two choices of a sheet may share it.
   */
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
          // Lets callers write a conditional row as condition && { ... } without filtering the
          // list first.
          if (!choice) return null;
          const { value, label, icon, isRed } = choice;
          return (
            <SheetChoice key={value} icon={icon} isRed={isRed} onClick={() => close(value)}>
              {label}
            </SheetChoice>
          );
        })}
        <SheetCancel onClick={() => close()} />
      </Sheet>
    ),
    { label },
  );
}
