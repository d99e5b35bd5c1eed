/*
 * Asks for the format of an export and resolves to the key of the tapped row.
 */
import { nav } from '@/nav';
import { Sheet, SheetCancel, SheetChoice } from '@/ui';
import type { ChatExportFormat } from './draft/ChatExportDraft';

export const ChatExportSheet = {
  /** None when the user left without a choice. */
  show(): Promise<ChatExportFormat | undefined> {
    // Each value passed to close has to be a ChatExportFormat, since the caller puts it into the
    // draft as it is.
    return nav.show<ChatExportFormat>(
      'sheet',
      (close) => (
        <Sheet>
          <SheetChoice onClick={() => close('history')}>导出聊天记录</SheetChoice>
          <SheetChoice onClick={() => close('pdf')}>导出 PDF</SheetChoice>
          <SheetChoice onClick={() => close('word')}>导出 Word</SheetChoice>
          <SheetCancel onClick={() => close()} />
        </Sheet>
      ),
      { label: '导出格式' },
    );
  },
};
