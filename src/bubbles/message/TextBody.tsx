import { isMap } from '@/base';
import { VemoChatLinkifyText } from '../text/VemoChatLinkifyText';
import css from './lines.module.css';
import type { BubbleProps } from './messageKinds';
import { QuoteBlock } from './QuoteBlock';
import { nameIn } from './quotedName';

/** A text with the message that it answers. It also stands in for kinds that have no bubble of their own. */
export function TextBody({ message, viewerUid, chat }: BubbleProps) {
  const { quote } = message.content;
  return (
    <>
      {isMap(quote) && (
        <>
          <QuoteBlock
            quote={quote}
            name={nameIn(quote, message.fromUid, chat)}
            onOpen={(id) => chat.showMessage(id, message.fromUid)}
          />
          <div className={css.dashes} />
        </>
      )}
      <VemoChatLinkifyText className={css.message} text={message.wordsFor(viewerUid) || '[消息]'} linkify />
    </>
  );
}
