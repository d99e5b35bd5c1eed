/*
 * Asks in a sheet whether several messages go one by one or merged into one record. Cancel closes
 * without a value, which `forwardMessagesWithModePicker` takes as giving up the whole forward.
 */
import { nav } from '@/nav';
import { Sheet, SheetCancel, SheetChoice } from '@/ui';
import type { ForwardMode } from './forwardToTargets';

export const ForwardModeSheet = {
  /** None when the user left without a choice. */
  show(): Promise<ForwardMode | undefined> {
    return nav.show<ForwardMode>(
      'sheet',
      (close) => (
        <Sheet>
          <SheetChoice onClick={() => close('oneByOne')}>逐条转发</SheetChoice>
          <SheetChoice onClick={() => close('merged')}>合并转发</SheetChoice>
          <SheetCancel onClick={() => close()} />
        </Sheet>
      ),
      { label: '转发方式' },
    );
  },
};
