import { isShallowEqual, useStore } from '@/base';
import { VemoEmojiStickerPanel } from '@/bubbles';
import { featureFlags } from '@/session';
import { keepFocus } from '@/ui';
import css from './Composer.module.css';
import type { ComposerStore } from './ComposerStore';
import { composerSlots } from './composerSlots';
import { InputBar } from './InputBar';
import { MuteBar } from './MuteBar';
import { QuotePreview } from './QuotePreview';
import { ToolPanel } from './ToolPanel';
import type { ToolRuns } from './tools';

interface ComposerProps {
  composer: ComposerStore;
  /** The tools that only the page around the composer can carry out. */
  tools?: ToolRuns;
}

/** Everything below the messages of a chat: the quote, the input bar, and a sheet or the keyboard's room. */
export function Composer({ composer, tools }: ComposerProps) {
  const { quoting, sheet, recording } = useStore(
    composer,
    ({ quoting, sheet, recording }) => ({ quoting, sheet, recording }),
    isShallowEqual,
  );
  const isBlocked = useStore(composer.host, () => composer.isBlocked);
  const endedBecause = useStore(composer.host, ({ group }) => group.endedBecause);
  const hasText = useStore(composer, ({ text }) => text !== '');
  const hasEmoji = useStore(featureFlags, () => isOn('chat_emoji'));
  const { height, sheetHeight, hasKeyboard } = useStore(composer.space, (state) => state);
  const { RecordingCard } = composerSlots;
  return (
    <section className={css.composer} aria-label="输入">
      {quoting && <QuotePreview message={quoting} composer={composer} />}
      {recording && RecordingCard && <RecordingCard composer={composer} />}
      {endedBecause && <p className={css.ended}>{endedBecause}</p>}
      {/* What the user was writing stays, to be taken elsewhere. */}
      {isBlocked && !endedBecause && <MuteBar composer={composer} />}
      {(!isBlocked || (endedBecause && hasText)) && <InputBar composer={composer} />}
      <div className={css.space} style={{ height: height || (hasKeyboard ? 0 : 'var(--vemo-inset-bottom)') }}>
        {sheet && !isBlocked && (
          // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the press from taking the focus.
          <div className={css.sheet} style={{ height: sheetHeight }} onMouseDown={keepFocus}>
            {sheet === 'emoji' && hasEmoji && (
              <VemoEmojiStickerPanel
                uid={composer.host.myUid}
                onEmoji={composer.insert}
                onBackspace={composer.deleteBack}
                onSticker={composer.sendSticker}
              />
            )}
            {sheet === 'tools' && <ToolPanel composer={composer} runs={tools} />}
          </div>
        )}
      </div>
    </section>
  );
}

const isOn = (feature: string) => featureFlags.visible(feature) && featureFlags.enabled(feature);
