import { nav } from '@/nav';
import css from './showVemoConfirmDialog.module.css';

interface ConfirmOptions {
  title?: string;
  message: string;
  confirmLabel: string;
  confirmColor?: string;
}

/** True only when the user pressed the confirm button. */
export async function showVemoConfirmDialog({
  title,
  message,
  confirmLabel,
  confirmColor = '#576b95',
}: ConfirmOptions): Promise<boolean> {
  const isConfirmed = await nav.show<boolean>(
    'dialog',
    (close) => (
      <div className={css.card}>
        <div className={title ? css.content : css.contentAlone}>
          {title && <h2 className={css.title}>{title}</h2>}
          <p className={title ? css.message : css.messageAlone}>{message}</p>
        </div>
        <div className={css.buttons}>
          <button type="button" onClick={() => close(false)}>
            取消
          </button>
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
    { label: title ?? message },
  );
  return isConfirmed === true;
}
