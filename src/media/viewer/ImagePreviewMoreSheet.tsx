/*
 * Offers the actions for one picture in a sheet and starts the one that was tapped. The options
 * decide the rows, the sheet hands the tapped row back as its result, and the action starts only
 * after the sheet has closed.
 */
import { sleep, systemClock } from '@/base';
import { nav } from '@/nav';
import type { ChatMessage } from '@/service';
import { shareSlots } from '@/ui';
import css from './ImagePreviewMoreSheet.module.css';

interface MoreSheetOptions {
  canEdit?: boolean;
  canForward?: boolean;
  /** Forwarded on the page below the sheet. Without it, `onForward` runs. */
  message?: ChatMessage;
  excludeConversationId?: string;
  onEdit?: () => unknown;
  onForward?: () => unknown;
  onSave: () => unknown;
  /** Only for a picture with a code. */
  onScanQr?: () => unknown;
}

interface Row {
  label: string;
  run: () => unknown;
}

export const ImagePreviewMoreSheet = {
  /** Ends when the sheet has closed and what was chosen is done. */
  async show(options: MoreSheetOptions): Promise<void> {
    // Taken before the sheet opens and asked after the pause below: if it then says no, the choice
    // is dropped.
    const isOpenerThere = nav.watchTopPage();
    const chosen = await nav.show<Row>(
      'sheet',
      (close) => <MoreSheet rows={rowsFor(options)} onClose={close} />,
      { barrier: '#0000008a', label: '更多' },
    );
    if (!chosen) return;
    await sleep(systemClock, 80);
    if (isOpenerThere()) void chosen.run();
  },
};

function rowsFor(options: MoreSheetOptions): Row[] {
  const { canEdit, canForward, message, excludeConversationId, onEdit, onForward, onSave, onScanQr } =
    options;
  // A message wins over `onForward`, which then goes unused.
  const forward = message
    ? () => shareSlots.forward({ messages: [message], excludeConversationId })
    : onForward;
  // Labels are also the React keys in `MoreSheet`, so no two rows may share one. A permission
  // without its action gives no row: `canEdit` without `onEdit` adds nothing.
  return [
    ...(canForward && forward ? [{ label: '发送给朋友', run: forward }] : []),
    { label: '保存图片', run: onSave },
    ...(canEdit && onEdit ? [{ label: '编辑', run: onEdit }] : []),
    ...(onScanQr ? [{ label: '识别图中二维码', run: onScanQr }] : []),
  ];
}

/**
 * Cancel closes without a row, and `show` then returns without running anything.
 */
function MoreSheet({ rows, onClose }: { rows: readonly Row[]; onClose: (row?: Row) => void }) {
  return (
    <div className={css.sheet}>
      <div className={css.card}>
        {rows.map((row) => (
          <button key={row.label} type="button" className={css.row} onClick={() => onClose(row)}>
            {row.label}
          </button>
        ))}
      </div>
      <button type="button" className={css.cancel} onClick={() => onClose()}>
        取消
      </button>
    </div>
  );
}
