import type { JsonMap } from '@/base';
import { nav } from '@/nav';
import { ShareIcon, TrashIcon } from '@/ui';
import { MomentShareHelper } from '../share/MomentShareHelper';
import css from './MomentDetailPage.module.css';

/** What else can be done with a moment. Only its author may delete it. */
export async function showMoreSheet(moment: JsonMap, onDelete?: () => void): Promise<void> {
  const choice = await nav.show<() => unknown>(
    'sheet',
    (close) => (
      <div className={css.more}>
        <button type="button" onClick={() => close(() => MomentShareHelper.openShareSheet(moment))}>
          <ShareIcon />
          分享
        </button>
        {onDelete && (
          <button type="button" className={css.red} onClick={() => close(onDelete)}>
            <TrashIcon />
            删除
          </button>
        )}
        <button type="button" className={css.cancel} onClick={() => close()}>
          取消
        </button>
      </div>
    ),
    { label: '更多' },
  );
  await choice?.();
}
