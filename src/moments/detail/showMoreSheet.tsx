import type { JsonMap } from '@/base';
import { nav } from '@/nav';
import { ShareIcon, SheetCancel, SheetChoice, TrashIcon } from '@/ui';
import { MomentShareHelper } from '../share/MomentShareHelper';
import css from './MomentDetailPage.module.css';

/** What else can be done with a moment. Only its author may delete it. */
export async function showMoreSheet(moment: JsonMap, onDelete?: () => void): Promise<void> {
  const choice = await nav.show<() => unknown>(
    'sheet',
    (close) => (
      <div className={css.more}>
        <SheetChoice icon={ShareIcon} onClick={() => close(() => MomentShareHelper.openShareSheet(moment))}>
          分享
        </SheetChoice>
        {onDelete && (
          <SheetChoice icon={TrashIcon} isRed onClick={() => close(onDelete)}>
            删除
          </SheetChoice>
        )}
        <SheetCancel onClick={() => close()} />
      </div>
    ),
    { label: '更多' },
  );
  await choice?.();
}
