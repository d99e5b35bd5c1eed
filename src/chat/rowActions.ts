/*
 * Binds what can be done from a row to one chat, its composer and its selection. The rows get a
 * single object of callbacks, which look up changing things such as group members when they are
 * called and not when they are made.
 */
import { textOf } from '@/base';
import { type ComposerStore, openMessageMenu } from '@/composer';
import { openVideo } from '@/media';
import { nav } from '@/nav';
import { type ChatMessage, MediaUrl } from '@/service';
import { outbox } from '@/session';
import { askYesOrNo, type PressPoint } from '@/ui';
import type { ChatStore } from './ChatStore';
import { openReceipts } from './openReceipts';
import type { ChatSelection } from './selection/ChatSelection';
import { sendFriendVerify } from './sendFriendVerify';

/** What the rows of a chat let their reader do. Made once per page, so that rows needn't repaint for it. */
export interface RowActions {
  readonly chat: ChatStore;
  readonly selection: ChatSelection;
  openMenu(message: ChatMessage, press: PressPoint): void;
  openReceipts(message: ChatMessage): void;
  openTutorial(tip: ChatMessage): void;
  mention(uid: number): void;
  /** Sends a message that failed once more. */
  repeat(message: ChatMessage): void;
  sendFriendVerify(): void;
}

export function createRowActions(
  chat: ChatStore,
  composer: ComposerStore,
  selection: ChatSelection,
): RowActions {
  // The composer is dismissed first, because the selection bar takes its place.
  const multi = (message: ChatMessage) => {
    composer.dismiss();
    selection.start('act', message);
  };
  return {
    chat,
    selection,
    openMenu: (message, press) => void openMessageMenu(message, press, composer, { multi }),
    openReceipts: (message) => void openReceipts(message, chat),
    openTutorial: (tip) => void openTutorial(tip, chat),
    // Somebody who isn't among the known members is mentioned with an empty name.
    mention: (uid) => composer.mention(uid, chat.state.group.members.get(uid)?.name ?? ''),
    repeat: ({ clientMsgId }) => outbox.repeat(clientMsgId),
    sendFriendVerify: () => void sendFriendVerify(chat),
  };
}

/**
 * Plays the video if the tip has a usable address; otherwise it asks whether to go to the group's
 * settings, and a refusal ends it there.
 */
async function openTutorial({ content }: ChatMessage, chat: ChatStore): Promise<void> {
  const title = '视频教程';
  const url = MediaUrl.resolve(textOf(content.video_url));
  if (url) return void (await openVideo({ url, title }));
  const isGoing = await askYesOrNo({
    title,
    message: '教程视频暂未配置。可到群设置 - 群管理中修改「禁止互加」和「群主例外」。',
    cancelLabel: '知道了',
    confirmLabel: '去群管理',
  });
  // The group named in the tip goes before that of the chat, which serves when the tip's is
  // missing or blank.
  const groupId = textOf(content.group_id).trim() || (chat.target.groupId ?? '');
  if (isGoing) await nav.open('group-manage', { groupId });
}
