import { textOf } from '@/base';
import type { BubbleActions } from '@/bubbles';
import { type ComposerStore, openMessageMenu } from '@/composer';
import type { ChatMessage } from '@/service';
import { askYesOrNo, type PressPoint, VemoToast } from '@/ui';
import type { ChatScroll } from './ChatScroll';
import type { ChatStore } from './ChatStore';
import { chatSlots } from './chatSlots';
import { sendFriendVerify } from './sendFriendVerify';

/** What the rows of a chat let their reader do. Made once per page, so that rows needn't repaint for it. */
export interface RowActions {
  readonly bubble: BubbleActions;
  openMessage(message: ChatMessage): void;
  openMenu(message: ChatMessage, press: PressPoint): void;
  openProfile(uid: number): void;
  openReceipts(message: ChatMessage): void;
  openTutorial(tip: ChatMessage): void;
  mention(uid: number): void;
  sendFriendVerify(): void;
}

export function createRowActions(chat: ChatStore, composer: ComposerStore, scroll: ChatScroll): RowActions {
  const openProfile = (uid: number) => chatSlots.openProfile(uid, chat);
  return {
    bubble: {
      openUserProfile: openProfile,
      playVoice: (message) => chatSlots.playVoice(message, chat),
      jumpToQuoted(msgId) {
        if (!scroll.showRow(msgId, 280, false)) VemoToast.show('找不到原消息', 1000);
      },
    },
    openProfile,
    openMessage: (message) => chatSlots.openMessage(message, chat),
    openMenu: (message, press) => void openMessageMenu(message, press, composer),
    openReceipts: (message) => chatSlots.openReceipts(message, chat),
    openTutorial: (tip) => void openTutorial(tip, chat),
    mention: (uid) => composer.mention(uid, chat.state.group.members.get(uid)?.name ?? ''),
    sendFriendVerify: () => void sendFriendVerify(chat),
  };
}

async function openTutorial({ content }: ChatMessage, chat: ChatStore): Promise<void> {
  const title = '视频教程';
  const url = textOf(content.video_url).trim();
  if (url) return chatSlots.openVideo(url, title);
  const isGoing = await askYesOrNo({
    title,
    message: '教程视频暂未配置。可到群设置 - 群管理中修改「禁止互加」和「群主例外」。',
    cancelLabel: '知道了',
    confirmLabel: '去群管理',
  });
  if (isGoing) chatSlots.openGroupManagement(textOf(content.group_id).trim() || (chat.target.groupId ?? ''));
}
