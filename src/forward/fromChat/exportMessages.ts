/*
 * Leaves out recalled and system messages, sorts the rest oldest first and opens the export page
 * with them, together with the chat's title and avatar and the people from peopleOf. If the group
 * forbids it or nothing can be exported, a snack bar says why and the page stays closed.
 */
import type { ChatStore } from '@/chat';
import { nav } from '@/nav';
import type { ChatMessage } from '@/service';
import { VemoToast } from '@/ui';
import { sortChronological } from '../record/buildMergeContent';
import { peopleOf } from './peopleOf';

/** Hands marked messages to the page that writes them into a file. True when that was done. */
export async function exportMessages(messages: readonly ChatMessage[], chat: ChatStore): Promise<boolean> {
  const { group } = chat.state;
  const exportable = sortChronological(messages.filter((one) => !one.isRecalled && !one.isSystem));
  // The order decides which text is shown: a ban comes before an empty selection, and managers are
  // exempt from it.
  const obstacle =
    group.forbidExport && !group.isManager
      ? '群主已禁止成员导出聊天记录'
      : messages.length === 0
        ? '请先选择要导出的消息'
        : exportable.length === 0
          ? '没有可导出的消息'
          : undefined;
  if (obstacle) {
    VemoToast.showSnackBar(obstacle);
    return false;
  }
  const { title, avatar = '' } = chat.target;
  const { isGroup } = chat;
  const isDone = await nav.open('chat-export', {
    messages: exportable,
    title,
    avatar,
    isGroup,
    ...peopleOf(chat),
  });
  // Any result of the page other than true counts as not exported.
  return isDone === true;
}
