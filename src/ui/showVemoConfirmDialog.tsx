import { nav } from '@/nav';
import css from './showVemoConfirmDialog.module.css';

interface ConfirmOptions {
  title?: string;
  message: string;
  confirmLabel: string;
  confirmColor?: string;
  /** An empty one leaves the card with one button. */
  cancelLabel?: string;
}

/** True only when the user pressed the confirm button. */
export async function showVemoConfirmDialog(options: ConfirmOptions): Promise<boolean> {
  return (await askYesOrNo(options)) === true;
}

interface YesNoOptions extends ConfirmOptions {
  /** Whether a tap outside the card closes it. */
  dismissible?: boolean;
  /** Whether no tap has led to the question. */
  isUnasked?: boolean;
}

/** The pressed button, or undefined when the card was closed without one. */
export function askYesOrNo({
  title,
  message,
  confirmLabel,
  confirmColor = 'var(--vemo-link-color)',
  cancelLabel = '取消',
  dismissible = true,
  isUnasked,
}: YesNoOptions): Promise<boolean | undefined> {
  return nav.show<boolean>(
    'dialog',
    (close) => (
      <div className={css.card}>
        <div className={title ? css.content : css.contentAlone}>
          {title && <h2 className={css.title}>{title}</h2>}
          <p className={title ? css.message : css.messageAlone}>{message}</p>
        </div>
        <div className={css.buttons}>
          {cancelLabel && (
            <button type="button" onClick={() => close(false)}>
              {cancelLabel}
            </button>
          )}
          <button
            type="button"
            className={css.confirm}
            style={{ color: confirmColor }}
            onClick={() => close(true)}
          >
            {confirmLabel}
          </button>
        </div>
      </div>
    ),
    { label: title ?? message, dismissible, isUnasked },
  );
}
