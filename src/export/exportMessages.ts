/*
 * Takes the marked messages through the export: it checks that they may be exported, asks for a
 * format, fills a draft and opens the page that makes the record. Each way out before a record
 * exists gives false.
 */
import type { ChatStore } from '@/chat';
import { publicNameOf } from '@/directory';
import { peopleOf, sortChronological } from '@/forward';
import { nav } from '@/nav';
import type { ChatMessage } from '@/service';
import { isPending, sessionEpoch } from '@/session';
import { VemoToast } from '@/ui';
import { ChatExportSheet } from './ChatExportSheet';
import type { ChatExportDraft } from './draft/ChatExportDraft';

/** Leads the user from marked messages to a file made of them. True when it was made. */
export async function exportMessages(messages: readonly ChatMessage[], chat: ChatStore): Promise<boolean> {
  const { forbidExport, isManager } = chat.state.group;
  // What was never sent, or was refused, has not been said.
  const said = messages.filter((one) => !one.isRecalled && !one.isSystem && !isPending(one));
  const exportable = sortChronological(said);
  // The first obstacle wins, so a member under a ban hears of the ban even with nothing marked.
  const obstacle =
    forbidExport && !isManager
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
  // Read before the first wait and compared after the last, so that a session change in between
  // ends the export with false.
  const epoch = sessionEpoch();
  const format = await ChatExportSheet.show();
  if (!format || !chat.isOpen) return false;

  // The public name, because the title goes into the exported file.
  const title = publicNameOf(chat.target) || '聊天记录';
  const { names: memberNames, avatars: memberAvatars } = peopleOf(chat);
  const draft: ChatExportDraft = {
    messages: exportable,
    conversationTitle: title,
    format,
    memberNames,
    memberAvatars,
    myUid: chat.myUid,
    peerAvatar: chat.target.avatar ?? '',
    isGroup: chat.isGroup,
    title,
    remarks: '',
    isPublic: true,
    syncEssence: false,
    forbidShare: false,
  };
  const record = await nav.open('chat-export', { draft });
  if (!record || epoch !== sessionEpoch()) return false;
  // The record exists even if the chat was closed meanwhile; then only the list stays shut.
  if (chat.isOpen) void nav.open('export-records');
  return true;
}
