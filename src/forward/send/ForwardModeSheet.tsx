import { nav } from '@/nav';
import type { ForwardMode } from './forwardToTargets';
import css from './sheets.module.css';

export const ForwardModeSheet = {
  /** None when the user left without a choice. */
  show(): Promise<ForwardMode | undefined> {
    return nav.show<ForwardMode>(
      'sheet',
      (close) => (
        <div className={css.modes}>
          <button type="button" onClick={() => close('oneByOne')}>
            逐条转发
          </button>
          <button type="button" onClick={() => close('merged')}>
            合并转发
          </button>
          <button type="button" onClick={() => close()}>
            取消
          </button>
        </div>
      ),
      { label: '转发方式' },
    );
  },
};
