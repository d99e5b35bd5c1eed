import { type KeyboardEvent, type MouseEvent, memo, useState } from 'react';
import { cutText } from '@/base';
import { ChatLinkOpener } from '@/browser';
import { nav } from '@/nav';
import { openContact } from '../link/openContact';
import { InlineEmoji } from './ParleyEmojiText';
import { renderHits } from './renderHits';
import css from './text.module.css';
import { findLinks, type TextHit } from './textHits';

/** More than fits into any line, so that what a line hides costs nothing. */
const mostInLine = 120;
/** Few people write more, and each emoji in it is a picture. */
const longestText = 4000;

interface VemoChatLinkifyTextProps {
  text: string;
  /** Sets the size and colour of the text. */
  className?: string;
  /** Of the links; by default they only have a colour of their own. */
  linkClassName?: string;
  /** Whether links can be tapped. */
  linkify?: boolean;
  /** Whether phone numbers and e-mail addresses are links as well. */
  detectPhoneEmail?: boolean;
  /** After so many lines the text ends in an ellipsis. */
  maxLines?: number;
}

/** Text that people wrote: emoji are pictures, and links lead somewhere where the caller wants that. */
export const VemoChatLinkifyText = memo(function VemoChatLinkifyText(props: VemoChatLinkifyTextProps) {
  const { className = '', linkClassName = css.link, linkify = false, maxLines } = props;
  const text = cutText(props.text, maxLines ? maxLines * mostInLine : longestText);
  const hits = findLinks(text, props.detectPhoneEmail ?? false);
  return (
    <span
      className={`${css.text} ${maxLines ? css.clamped : ''} ${maxLines === 1 ? css.line : ''} ${className}`}
      style={maxLines ? { WebkitLineClamp: maxLines } : undefined}
    >
      {renderHits(text, hits, (hit) => {
        if (hit.kind === 'emoji') return <InlineEmoji emoji={hit.emoji} />;
        return linkify ? <Link hit={hit} className={linkClassName} /> : hit.text;
      })}
      {!maxLines && text !== props.text && <WholeText text={props.text} className={linkClassName} />}
    </span>
  );
});

/** The way to all of a text that is shown in part. */
function WholeText({ text, className }: { text: string; className?: string }) {
  return (
    <>
      …{' '}
      <button
        type="button"
        className={className}
        onClick={(event) => {
          event.stopPropagation();
          void nav.open('long-text', { text });
        }}
      >
        查看全文
      </button>
    </>
  );
}

/** No `<a>`: the browser would offer to open the address past the check. */
function Link({ hit, className }: { hit: TextHit; className?: string }) {
  const [isOpening, setIsOpening] = useState(false);
  const open = (event: MouseEvent<HTMLElement> | KeyboardEvent<HTMLElement>) => {
    event.stopPropagation();
    const element = event.currentTarget;
    if (hit.kind === 'phone' || hit.kind === 'email') void openContact(hit.kind, hit.text);
    else {
      setIsOpening(true);
      // Whoever has gone on to another page meanwhile isn't called away from it.
      const isShown = () => element.isConnected && !element.closest('[data-kind][aria-hidden]');
      void ChatLinkOpener.openInApp(hit.text, isShown).finally(() => setIsOpening(false));
    }
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: see above, and a button would not break over lines.
    <span
      role="link"
      tabIndex={0}
      aria-busy={isOpening || undefined}
      className={className}
      onClick={open}
      onKeyDown={(event) => event.key === 'Enter' && open(event)}
    >
      {hit.text}
    </span>
  );
}
