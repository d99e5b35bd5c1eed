/*
 * Turns one conversation into a HomeRow, choosing its title and avatar by whether it is the file
 * transfer helper, a group or a single peer. The preview and the badge come from rowLook, and a
 * tap opens the conversation.
 */
import { memo } from 'react';
import { VemoChatLinkifyText } from '@/bubbles';
import type { ConversationItem } from '@/service';
import { FileTransferHelper, sessionController } from '@/session';
import { FileTransferAvatar, GroupAvatar, type PressPoint, VemoAvatar, VemoFlipUnreadBadge } from '@/ui';
import { HomeRow } from './HomeRow';
import { openConversation } from './openConversation';
import { badgeOf, previewOf } from './rowLook';

interface ConversationRowProps {
  row: ConversationItem;
  isPressed: boolean;
  /**
   * Gets the row as an argument, so that one function can serve every row. It has to keep its
   * identity between renders, or memo would repaint them all.
   */
  onLongPress: (row: ConversationItem, point: PressPoint) => void;
}

/** Repaints only when its conversation changed. */
export const ConversationRow = memo(function ConversationRow(props: ConversationRowProps) {
  const { row, isPressed, onLongPress } = props;
  const { myUid } = sessionController;
  // Tested before the chat type, because the helper has a title and avatar of its own in place of
  // the conversation's.
  const isHelper = FileTransferHelper.isHelperCid(row.conversationId, myUid);
  const title = isHelper ? FileTransferHelper.title : row.displayTitle;
  const avatar = isHelper ? (
    <FileTransferAvatar size={48} />
  ) : row.chatType === 'group' ? (
    <GroupAvatar name={title} avatar={row.avatar} size={48} />
  ) : (
    <VemoAvatar name={title} avatar={row.peer?.avatar ?? ''} size={48} />
  );
  return (
    <HomeRow
      avatar={avatar}
      title={title}
      preview={<VemoChatLinkifyText text={previewOf(row, myUid)} maxLines={1} />}
      time={row.updatedAt}
      isMuted={row.muted}
      isPinned={row.pinned}
      isPressed={isPressed}
      badge={<VemoFlipUnreadBadge {...badgeOf(row)} topInset={6} />}
      onTap={() => void openConversation(row)}
      onLongPress={(point) => onLongPress(row, point)}
    />
  );
});
