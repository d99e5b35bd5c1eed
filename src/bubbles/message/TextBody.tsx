import { isMap, type JsonMap, useStore } from '@/base';
import { VemoChatLinkifyText } from '../text/VemoChatLinkifyText';
import css from './lines.module.css';
import type { BubbleProps } from './messageKinds';
import { QuoteBlock } from './QuoteBlock';
import { nameIn } from './quotedName';

/** A text with the message that it answers. It also stands in for kinds that have no bubble of their own. */
export function TextBody(props: BubbleProps) {
  const { message, viewerUid } = props;
  const { quote } = message.content;
  return (
    <>
      {isMap(quote) && (
        <>
          <Quote quote={quote} {...props} />
          <div className={css.dashes} />
        </>
      )}
      <VemoChatLinkifyText className={css.message} text={message.wordsFor(viewerUid) || '[消息]'} linkify />
    </>
  );
}

function Quote({ quote, message: { fromUid }, chat }: BubbleProps & { quote: JsonMap }) {
  const name = useStore(chat, () => nameIn(quote, fromUid, chat));
  return <QuoteBlock quote={quote} name={name} onOpen={(id) => chat.showMessage(id, fromUid)} />;
}
