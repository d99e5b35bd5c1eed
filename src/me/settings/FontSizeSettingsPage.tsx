import type { CSSProperties } from 'react';
import { useStore } from '@/base';
import { chatLocalPrefs } from '@/session';
import { Page } from '@/ui';
import css from './settings.module.css';

/** Changes the size of every text in the app. */
export function FontSizeSettingsPage() {
  const scale = useStore(chatLocalPrefs, (state) => state.fontScale);
  const percent = `${Math.round(scale * 100)}%`;
  return (
    <Page title="字体大小">
      <div className={css.size}>
        <h2>字体大小</h2>
        <p>预览：调节后全应用文字同步变化</p>
        <div className={css.slider}>
          <span>A</span>
          <input
            type="range"
            min="0.85"
            max="1.4"
            step="0.05"
            aria-label="字体大小"
            aria-valuetext={percent}
            value={scale}
            style={{ '--at': `${((scale - 0.85) / 0.55) * 100}%` } as CSSProperties}
            onChange={(event) => void chatLocalPrefs.setFontScale(Number(event.target.value))}
          />
          <span>A</span>
        </div>
        <output>{percent}</output>
      </div>
      <p className={css.note}>字体大小对聊天、通讯录、发现、钱包等全部页面生效。</p>
    </Page>
  );
}
