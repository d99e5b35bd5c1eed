/*
 * Shows the built-in backgrounds as a grid and closes with the encoded name of the chosen one. A
 * click only marks a tile for the button to confirm, while a double click takes it at once.
 */
import { useState } from 'react';
import { usePage } from '@/nav';
import { AppBarButton, CheckCircleIcon, Page } from '@/ui';
import css from './ChatBgPresetPage.module.css';
import { ChatBgPresets } from './ChatBgPresets';

/** The app's own backgrounds, to choose one. */
export default function ChatBgPresetPage({ current }: { current: string }) {
  const page = usePage<string>();
  // Decoding and encoding again brings each stored form to the one that the tiles compare with: an
  // address ending in `assets/chat_bg/bg_05.png?v=2` marks the tile of
  // `asset:assets/chat_bg/bg_05.png`. Any other background marks none, which leaves the button
  // disabled.
  const [selected, setSelected] = useState(() =>
    ChatBgPresets.isAssetBackground(current) ? ChatBgPresets.encode(ChatBgPresets.decode(current)) : '',
  );
  return (
    <Page
      title="选择背景图"
      actions={
        <AppBarButton className={css.use} disabled={!selected} onClick={() => page.close(selected)}>
          使用
        </AppBarButton>
      }
    >
      <div className={css.grid}>
        {ChatBgPresets.all.map((path, index) => {
          const value = ChatBgPresets.encode(path);
          return (
            <button
              key={path}
              type="button"
              aria-label={`背景 ${index + 1}`}
              aria-pressed={value === selected}
              className={css.tile}
              onClick={() => setSelected(value)}
              onDoubleClick={() => page.close(value)}
            >
              <img src={ChatBgPresets.addressOf(path)} alt="" draggable={false} />
              {value === selected && <CheckCircleIcon size={22} className={css.check} />}
            </button>
          );
        })}
      </div>
    </Page>
  );
}
