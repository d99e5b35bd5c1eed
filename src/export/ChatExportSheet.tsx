import { nav } from '@/nav';
import css from './ChatExportSheet.module.css';
import type { ChatExportFormat } from './draft/ChatExportDraft';

export const ChatExportSheet = {
  /** None when the user left without a choice. */
  show(): Promise<ChatExportFormat | undefined> {
    return nav.show<ChatExportFormat>(
      'sheet',
      (close) => (
        <div className={css.sheet}>
          <button type="button" onClick={() => close('history')}>
            导出聊天记录
          </button>
          <button type="button" onClick={() => close('pdf')}>
            导出 PDF
          </button>
          <button type="button" onClick={() => close('word')}>
            导出 Word
          </button>
          <button type="button" onClick={() => close()}>
            取消
          </button>
        </div>
      ),
      { label: '导出格式' },
    );
  },
};
