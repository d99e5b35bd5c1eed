/*
 * Draws the rows of the chat list that aren't conversations: the two assistants and the header of
 * the folded chats. Each dresses the common HomeRow with its own avatar, texts and tap. The
 * assistants read their stores directly, while the header gets everything from its parent.
 */
import { useStore } from '@/base';
import { ParleyEmojiText } from '@/bubbles';
import { massSendStore } from '@/masssend';
import { nav } from '@/nav';
import {
  ChevronDownIcon,
  ChevronUpIcon,
  FolderIcon,
  MassSendAvatar,
  TamsaPayAvatar,
  VemoFlipUnreadBadge,
} from '@/ui';
import { payBriefStore } from '@/wallet';
import { HomeRow } from './HomeRow';
import css from './specialRows.module.css';

export function PayRow() {
  const { text, time } = useStore(payBriefStore, (state) => state.brief);
  // The brief is loaded after the page's open call has settled, so the row can catch up with what
  // happened there.
  const open = async () => {
    await nav.open('pay-assistant');
    await payBriefStore.load();
  };
  return (
    <HomeRow
      avatar={<TamsaPayAvatar size={48} />}
      title="澜朵支付"
      preview={text}
      time={time}
      onTap={() => void open()}
    />
  );
}

export function MassSendRow() {
  // The selected records aren't used here. Selecting them subscribes the row, so that the preview
  // and time read from the store below are fresh after a change.
  useStore(massSendStore, (state) => state.records);
  return (
    <HomeRow
      avatar={<MassSendAvatar size={48} />}
      title="群发助手"
      preview={<ParleyEmojiText text={massSendStore.listPreview} emojiSize={16} />}
      time={massSendStore.listUpdatedAt}
      onTap={() => void nav.open('mass-send-assistant')}
    />
  );
}

interface FoldedHeaderProps {
  count: number;
  unread: number;
  isExpanded: boolean;
  onTap: () => void;
}

/** Stands for the conversations that were folded away, and shows or hides them. */
export function FoldedHeader({ count, unread, isExpanded, onTap }: FoldedHeaderProps) {
  const Arrow = isExpanded ? ChevronUpIcon : ChevronDownIcon;
  // The badge and the arrow share one place. Folded with 5 unread shows the badge; with 0, or once
  // expanded, the arrow stands there.
  const hasBadge = !isExpanded && unread > 0;
  return (
    <HomeRow
      avatar={
        <span className={css.folder}>
          <FolderIcon size={26} />
        </span>
      }
      title="折叠的聊天"
      preview={isExpanded ? '点击收起' : `${count}个聊天`}
      badge={
        hasBadge ? (
          <VemoFlipUnreadBadge count={unread} topInset={6} />
        ) : (
          <Arrow size={20} className={css.arrow} />
        )
      }
      onTap={onTap}
    />
  );
}
