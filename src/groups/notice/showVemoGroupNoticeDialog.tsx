/*
 * Shows a group's notice in a dialog with one button to close it, leaving out the group name or
 * the time when either is empty.
 */
import { nav } from '@/nav';
import { TimeFmt } from '@/ui';
import css from './showVemoGroupNoticeDialog.module.css';

/**
 * Counted in the trimmed text, and exceeded rather than reached: 120 characters don't set
 * data-long, 121 do. Otherwise the value is undefined, so React omits the attribute.
 */
const longNotice = 120;

/** Shows a notice to read. A blank one isn't shown. */
export async function showVemoGroupNoticeDialog(
  groupName: string,
  notice: string,
  updatedAt: string,
): Promise<void> {
  const text = notice.trim();
  if (!text) return;
  await nav.show(
    'dialog',
    (close) => (
      <div className={css.card}>
        <h2 className={css.title}>群公告</h2>
        {groupName.trim() && <p className={css.group}>{groupName.trim()}</p>}
        {updatedAt && <p className={css.group}>{TimeFmt.full(updatedAt)}</p>}
        <p className={css.text} data-long={text.length > longNotice || undefined}>
          {text}
        </p>
        <button type="button" className={css.done} onClick={() => close()}>
          我知道了
        </button>
      </div>
    ),
    { label: '群公告', barrier: '#00000066' },
  );
}
