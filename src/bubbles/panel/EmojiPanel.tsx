import { type ReactNode, useCallback, useRef, useState } from 'react';
import { icon } from '@/ui';
import { ParleyEmojiCatalog } from '../text/ParleyEmojiCatalog';
import { ParleyEmojiImage } from '../text/ParleyEmojiImage';
import { ParleyClassicEmojiGrid, UnicodeEmojiGrid } from './grids';
import css from './panel.module.css';

export interface EmojiPanelProps {
  /** Receives what to insert at the cursor: a classic emoji's token or a character. */
  onEmoji: (text: string) => void;
  /** With it the panel has a key for deleting the symbol before the cursor; see `startOfSymbolBefore`. */
  onBackspace?: () => void;
  /** In px; the box around it when not given. */
  height?: number;
}

interface Tab {
  label: string;
  icon: ReactNode;
  content: ReactNode;
}

/** Stands where the keyboard was. Its taps leave the focus with the text field. */
export function EmojiPanel(props: EmojiPanelProps) {
  return <TabbedEmojiPanel {...props} moreTabs={[]} />;
}

/** The emoji, and what else can be picked beside them. */
export function TabbedEmojiPanel({
  onEmoji,
  onBackspace,
  height,
  moreTabs,
}: EmojiPanelProps & { moreTabs: readonly Tab[] }) {
  const [selected, setSelected] = useState(0);
  // A tab is built when it is first chosen, and keeps its place from then on.
  const [built, setBuilt] = useState<readonly number[]>([0]);
  const select = (at: number) => {
    setSelected(at);
    if (!built.includes(at)) setBuilt([...built, at]);
  };
  const latest = useRef(onEmoji);
  latest.current = onEmoji;
  // Stays the same, so that choosing a tab doesn't paint two hundred cells anew.
  const insert = useCallback((text: string) => latest.current(text), []);
  const tabs: Tab[] = [
    {
      label: '经典表情',
      icon: <ParleyEmojiImage emoji={ParleyEmojiCatalog.all[0]!} size={26} />,
      content: <ClassicTab onEmoji={insert} />,
    },
    { label: 'Emoji', icon: <span>😀</span>, content: <UnicodeEmojiGrid onEmoji={insert} /> },
    ...moreTabs,
  ];
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps presses from taking the focus.
    <div
      className={css.panel}
      style={{ height: height ?? '100%' }}
      onMouseDown={(event) => event.preventDefault()}
    >
      <div className={css.bar}>
        <div className={css.tabs} role="tablist">
          {tabs.map(({ label, icon }, at) => (
            <button
              key={label}
              type="button"
              role="tab"
              aria-label={label}
              aria-selected={at === selected}
              className={css.tab}
              onClick={() => select(at)}
            >
              {icon}
            </button>
          ))}
        </div>
        {onBackspace && selected < 2 && (
          <button type="button" className={css.backspace} aria-label="删除" onClick={onBackspace}>
            <BackspaceIcon size={24} />
          </button>
        )}
      </div>
      <div className={css.contents}>
        {tabs.map(({ label, content }, at) => (
          <div key={label} role="tabpanel" aria-label={label} className={css.content} inert={at !== selected}>
            {built.includes(at) && content}
          </div>
        ))}
      </div>
    </div>
  );
}

function ClassicTab({ onEmoji }: { onEmoji: (text: string) => void }) {
  const pick = useCallback((emoji: { token: string }) => onEmoji(emoji.token), [onEmoji]);
  return <ParleyClassicEmojiGrid onPick={pick} />;
}

const BackspaceIcon = icon('M8.5 5.5H20v13H8.5L3 12ZM11.5 9.5l5 5M16.5 9.5l-5 5');
