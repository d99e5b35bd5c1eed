/*
 * Shows the message about to be quoted as at most two lines of name, time and preview, with a
 * button that drops the quote from the composer. The message comes in as a prop, but the name is
 * read through the host's store.
 */
import { useStore } from '@/base';
import { quotedName, VemoChatLinkifyText } from '@/bubbles';
import type { ChatMessage } from '@/service';
import { CloseIcon, keepFocus, QuoteMarkIcon, TimeFmt } from '@/ui';
import css from './Composer.module.css';
import type { ComposerStore } from './ComposerStore';

/** What the next text is going to quote. */
export function QuotePreview({ message, composer }: { message: ChatMessage; composer: ComposerStore }) {
  const { createdAt, previewText } = message;
  // Subscribed to the host because a name can become known or change while the quote is showing.
  const name = useStore(composer.host, () => quotedName(message.fromUid, composer.host));
  const text = `${name} ${TimeFmt.quoteMeta(createdAt)} · ${previewText}`;
  return (
    <div className={css.quote}>
      <div className={css.quoteText}>
        <QuoteMarkIcon size={14} className={css.quoteMark} />
        <VemoChatLinkifyText text={text} maxLines={2} />
      </div>
      <button
        type="button"
        className={css.button}
        aria-label="取消引用"
        onMouseDown={keepFocus}
        onClick={() => composer.dropQuote()}
      >
        <CloseIcon size={18} />
      </button>
    </div>
  );
}
