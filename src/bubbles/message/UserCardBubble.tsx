import { UserCardMessage } from '@/service';
import { CardIcon, VemoAvatar } from '@/ui';
import type { BubbleProps } from './bubbleTable';
import css from './cards.module.css';

interface UserCardBubbleProps {
  name: string;
  avatar: string;
  onTap?: () => void;
}

export function UserCardBubble({ name, avatar, onTap }: UserCardBubbleProps) {
  const shownName = name.trim() || '帕言用户';
  return (
    <button type="button" className={css.contact} disabled={!onTap} onClick={onTap}>
      <span className={css.contactTop}>
        <VemoAvatar name={shownName} avatar={avatar} size={50} />
        <span className={css.contactName}>{shownName}</span>
      </span>
      <span className={css.contactFoot}>
        <CardIcon size={14} />
        个人名片
      </span>
    </button>
  );
}

export function CardBubble({ message, actions }: BubbleProps) {
  const card = message.userCardData!;
  const { openUserProfile } = actions;
  const canOpen = openUserProfile && card.user_id >= 1;
  return (
    <UserCardBubble
      name={UserCardMessage.previewName(card)}
      avatar={card.avatar}
      onTap={canOpen ? () => openUserProfile(card.user_id) : undefined}
    />
  );
}
