import { isMap } from '@/base';
import { VemoChatLinkifyText } from '../text/VemoChatLinkifyText';
import type { BubbleProps } from './bubbleTable';
import css from './lines.module.css';
import { QuoteBlock } from './QuoteBlock';

/** A text with the message that it answers. It also stands in for kinds that have no bubble of their own. */
export function TextBody({ message, viewerUid, actions }: BubbleProps) {
  const { quote } = message.content;
  return (
    <>
      {isMap(quote) && (
        <>
          <QuoteBlock quote={quote} onOpen={actions.jumpToQuoted} />
          <div className={css.dashes} />
        </>
      )}
      <VemoChatLinkifyText
        className={css.message}
        text={message.previewTextFor(viewerUid) || '[消息]'}
        linkify
      />
    </>
  );
}
