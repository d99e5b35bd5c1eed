/*
 * Draws the row in which a message is written. It keeps no state of its own: it reads the
 * composer's state, hands taps and field events back to the composer, and repaints when that state
 * changes. The last button sends once the trimmed text isn't empty and the field is showing, so a
 * text of mere blanks still leaves the tools button there. That button also tells the composer
 * whether the click was a repeated one, by the browser's click count.
 */
import { isShallowEqual, useStore } from '@/base';
import { chatLocalPrefs, featureFlags } from '@/session';
import { EmojiIcon, KeyboardIcon, keepFocus, MicIcon, PlusCircleIcon } from '@/ui';
import css from './Composer.module.css';
import type { ComposerStore } from './ComposerStore';
import { composerSlots } from './composerSlots';
import { EmojiField } from './EmojiField';

export function InputBar({ composer }: { composer: ComposerStore }) {
  // The selector builds a new object on each call, so the shallow comparison is what tells an
  // unchanged state from a changed one.
  const { text, selection, sheet, voiceMode, recording } = useStore(
    composer,
    ({ text, selection, sheet, voiceMode, recording }) => ({ text, selection, sheet, voiceMode, recording }),
    isShallowEqual,
  );
  const enterToSend = useStore(chatLocalPrefs, (prefs) => prefs.enterToSend);
  // The switch is read inside the selector, so a change in the flags reaches the bar without
  // reopening the chat.
  const hasVoice = useStore(featureFlags, () => featureFlags.visible('chat_voice'));
  const hasEmoji = useStore(featureFlags, () => featureFlags.visible('chat_emoji'));
  const HoldToTalk = hasVoice ? composerSlots.HoldToTalk : undefined;
  // Voice mode alone isn't enough: with the switch off or no slot filled, the text field stays,
  // even if voiceMode is still true.
  const isTalking = voiceMode && !!HoldToTalk;
  return (
    <div className={css.bar}>
      {HoldToTalk && (
        <button
          type="button"
          className={`${css.button} ${recording ? css.recording : ''}`}
          aria-label={isTalking ? '键盘' : '语音'}
          disabled={recording}
          onClick={() => composer.toggleVoiceMode()}
        >
          {isTalking ? <KeyboardIcon size={26} /> : <MicIcon size={26} />}
        </button>
      )}
      {/* biome-ignore lint/a11y: a field that has the focus already doesn't hear of it again. */}
      <div className={css.field} onClick={composer.leaveSheet}>
        {isTalking ? (
          <HoldToTalk composer={composer} />
        ) : (
          <EmojiField
            ref={composer.attach}
            text={text}
            selection={selection}
            placeholder="输入消息"
            onEdit={composer.edited}
            onSubmit={enterToSend ? composer.send : undefined}
            onFocus={composer.fieldFocused}
            onBlur={composer.fieldBlurred}
          />
        )}
      </div>
      {hasEmoji && (
        <button
          type="button"
          className={css.button}
          aria-label={sheet === 'emoji' ? '键盘' : '表情'}
          onMouseDown={keepFocus}
          onClick={() => composer.toggleEmoji()}
        >
          {sheet === 'emoji' ? <KeyboardIcon size={26} /> : <EmojiIcon size={26} />}
        </button>
      )}
      {text.trim() && !isTalking ? (
        <button
          type="button"
          className={`${css.last} ${css.send}`}
          onMouseDown={keepFocus}
          onClick={composer.send}
        >
          发送
        </button>
      ) : (
        <button
          type="button"
          className={`${css.button} ${css.last}`}
          aria-label="更多"
          aria-expanded={sheet === 'tools'}
          onMouseDown={keepFocus}
          onClick={({ detail }) => composer.toggleTools(detail > 1)}
        >
          <PlusCircleIcon size={26} />
        </button>
      )}
    </div>
  );
}
