import { errorText } from '@/base';
import { vibration } from '@/platform';
import type { ConversationItem } from '@/service';
import { conversationList, featureFlags } from '@/session';
import { type PressPoint, showVemoConfirmDialog, showVemoPopupMenu, VemoToast } from '@/ui';

/** The menu of a long press on a conversation. Done when the menu is closed; what was chosen goes on by itself. */
export async function showConversationMenu(row: ConversationItem, point: PressPoint): Promise<void> {
  vibration.vibrate(20);
  const actions = actionsOf(row).filter(({ feature }) => featureFlags.visible(feature));
  if (actions.length === 0) return;
  const id = await showVemoPopupMenu({ actions, anchorRect: point.rect, globalPosition: point });
  const chosen = actions.find((action) => action.id === id);
  if (!chosen || !featureFlags.allow(chosen.feature)) return;
  chosen.run().catch((error) => VemoToast.showSnackBar(errorText(error)));
}

function actionsOf(row: ConversationItem) {
  const { conversationId, pinned } = row;
  return [
    {
      id: 'unread',
      label: '标为未读',
      feature: 'conv_unread',
      run: () => conversationList.markConversationUnread(conversationId),
    },
    {
      id: 'pin',
      label: pinned ? '取消置顶' : '置顶聊天',
      feature: 'conv_pin',
      run: () => conversationList.updateConversationPref(conversationId, { pinned: !pinned }),
    },
    {
      id: 'hide',
      label: '不显示该聊天',
      feature: 'conv_hide',
      run: () => conversationList.updateConversationPref(conversationId, { deleted: true }),
    },
    {
      id: 'delete',
      label: '删除该聊天',
      destructive: true,
      feature: 'conv_delete',
      run: () => deleteConversation(conversationId),
    },
  ];
}

async function deleteConversation(conversationId: string): Promise<void> {
  const isSure = await showVemoConfirmDialog({
    title: '删除该聊天',
    message: '将删除本地会话入口，并清空该聊天记录（演示）。',
    confirmLabel: '删除',
    confirmColor: 'var(--vemo-badge)',
  });
  if (isSure)
    await conversationList.updateConversationPref(conversationId, { deleted: true, clearHistory: true });
}
