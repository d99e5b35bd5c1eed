import { errorText } from '@/base';
import { nav } from '@/nav';
import { imApi } from '@/service';
import { conversationList, sessionController } from '@/session';
import { showVemoConfirmDialog, VemoSnack } from '@/ui';
import type { GroupSettings } from './GroupSettings';

const red = 'var(--vemo-badge)';

/** Empties a chat for this user, after asking. True when that was done. */
export async function clearHistory(
  conversationId: string,
  question: { title: string; message: string; confirmLabel: string },
): Promise<boolean> {
  if (!(await showVemoConfirmDialog({ ...question, confirmColor: red }))) return false;
  try {
    await conversationList.updateConversationPref(conversationId, { clearHistory: true });
    return true;
  } catch (error) {
    VemoSnack.show(errorText(error));
    return false;
  }
}

/** The owner ends the group, the others leave it. */
export async function quitOrDismiss(
  settings: GroupSettings,
  setBusy: (isBusy: boolean) => void,
): Promise<void> {
  const { groupId, isOwner } = settings;
  const isSure = await showVemoConfirmDialog({
    title: isOwner ? '解散群聊' : '退出群聊',
    message: isOwner ? '确定解散该群？此操作不可恢复' : '确定退出该群？',
    confirmLabel: isOwner ? '解散' : '退出',
    confirmColor: red,
  });
  if (!isSure) return;
  const isStillWanted = nav.watchTop();
  setBusy(true);
  try {
    await (isOwner ? imApi.dismissGroup(groupId) : imApi.quitGroup(groupId));
  } catch (error) {
    setBusy(false);
    return VemoSnack.show(errorText(error));
  }
  await sessionController.refreshHome();
  if (isStillWanted()) nav.popToRoot();
  // Whoever has gone on to something else meanwhile stays there. Below it, an ended group's page closes by itself.
  else setBusy(false);
}
