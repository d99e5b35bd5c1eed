/*
 * Draws a contact card with avatar, name and footer; CardBubble fills it from a message.
 */
import { UserCardMessage } from '@/service';
import { CardIcon, VemoAvatar } from '@/ui';
import css from './cards.module.css';
import type { BubbleProps } from './messageKinds';

interface UserCardBubbleProps {
  name: string;
  avatar: string;
  onTap?: () => void;
}

export function UserCardBubble({ name, avatar, onTap }: UserCardBubbleProps) {
  // Used for the avatar too, so a blank name leaves neither of them nameless.
  const shownName = name.trim() || '帕言用户';
  const content = (
    <>
      <span className={css.contactTop}>
        <VemoAvatar name={shownName} avatar={avatar} size={50} />
        <span className={css.contactName}>{shownName}</span>
      </span>
      <span className={css.contactFoot}>
        <CardIcon size={14} />
        个人名片
      </span>
    </>
  );
  if (!onTap) return <span className={css.contact}>{content}</span>;
  return (
    <button type="button" className={css.contact} onClick={onTap}>
      {content}
    </button>
  );
}

export function CardBubble({ message }: BubbleProps) {
  // Relies on being chosen only for messages that carry card data; reading the avatar would throw
  // without it.
  const card = message.userCardData!;
  // No onTap is passed, so the card is a span and can stand inside the button that MessageBubble
  // may draw around it.
  return <UserCardBubble name={UserCardMessage.previewName(card)} avatar={card.avatar} />;
}
