import { type KeyboardEvent, type MouseEvent, memo, useState } from 'react';
import { ChatLinkOpener } from '@/browser';
import { openContact } from '../link/openContact';
import { InlineEmoji } from './ParleyEmojiText';
import { renderHits } from './renderHits';
import css from './text.module.css';
import { findLinks, type TextHit } from './textHits';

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
  const { text, className = '', linkClassName = css.link, linkify = false, maxLines } = props;
  const hits = findLinks(text, props.detectPhoneEmail ?? false);
  return (
    <span
      className={`${css.text} ${maxLines ? css.clamped : ''} ${className}`}
      style={maxLines ? { WebkitLineClamp: maxLines } : undefined}
    >
      {renderHits(text, hits, (hit) => {
        if (hit.kind === 'emoji') return <InlineEmoji emoji={hit.emoji} />;
        return linkify ? <Link hit={hit} className={linkClassName} /> : hit.text;
      })}
    </span>
  );
});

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
      const isShown = () => element.isConnected && !element.closest('[inert]');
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
