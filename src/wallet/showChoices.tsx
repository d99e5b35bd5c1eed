/*
 * Shows a sheet of buttons and gives back the id of the one pressed. The caller awaits a single
 * promise: a choice closes the sheet with its id, the cancel button closes it with nothing.
 */
import type { ReactNode } from 'react';
import { nav } from '@/nav';
import { CheckIcon } from '@/ui';
import css from './showChoices.module.css';

/**
 * Ids must differ within a list, since they serve as React keys and decide which choice is marked.
 */
interface Choices<Id> {
  title?: string;
  choices: readonly { id: Id; label: string; icon?: ReactNode }[];
  /** Is shown with a check mark. */
  selected?: Id;
  /**
   * Adds a button that closes the sheet without an id, which the caller receives as undefined.
   */
  hasCancel?: boolean;
}

/** A sheet of things to choose from. Undefined when the user left without. */
export function showChoices<Id extends string | number>({
  title,
  choices,
  selected,
  hasCancel = false,
}: Choices<Id>): Promise<Id | undefined> {
  // The selection is compared with undefined, so an id of 0 or an empty string still counts as
  // one. A choice gets the alone style only if it has no icon and the sheet has no selection. The
  // heading also names the sheet, with a general word in its place when there is none.
  return nav.show<Id>(
    'sheet',
    (close) => (
      <div className={css.sheet}>
        {title && (
          <>
            <i className={css.handle} />
            <h2 className={css.title}>{title}</h2>
          </>
        )}
        <div className={css.list}>
          {choices.map(({ id, label, icon }) => (
            <button
              key={id}
              type="button"
              className={`${css.choice} ${icon || selected !== undefined ? '' : css.alone}`}
              aria-pressed={id === selected}
              onClick={() => close(id)}
            >
              {icon}
              <span>{label}</span>
              {id === selected && <CheckIcon size={20} />}
            </button>
          ))}
        </div>
        {hasCancel && (
          <button type="button" className={css.cancel} onClick={() => close()}>
            取消
          </button>
        )}
      </div>
    ),
    { label: title ?? '操作' },
  );
}
