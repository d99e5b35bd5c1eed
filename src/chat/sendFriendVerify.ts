import { errorText, textOf } from '@/base';
import { imApi } from '@/service';
import { sessionController } from '@/session';
import { showVemoConfirmDialog, VemoToast } from '@/ui';
import type { ChatStore } from './ChatStore';

const isWaiting = /已发送过申请|请等待对方/;

/** Asks the peer of a private chat to become friends, which the service wants before it delivers messages. */
export async function sendFriendVerify({ isGroup, target: { peerUid = 0 } }: ChatStore): Promise<void> {
  if (isGroup || peerUid < 1) return;
  const { session } = sessionController.state;
  const message = `我是${session?.nickname.trim() || session?.username.trim() || '朋友'}`;
  const isSure = await showVemoConfirmDialog({ title: '发送朋友验证申请', message, confirmLabel: '发送' });
  if (!isSure) return;
  try {
    const reply = await imApi.applyFriend(peerUid, message, { source: 'chat' });
    const isFriend = textOf(reply.status) === 'accepted';
    VemoToast.show(isFriend ? '已添加为好友，可以开始聊天了' : '好友申请已发送', 4000);
    void sessionController.refreshHome().catch(() => {});
  } catch (error) {
    const text = errorText(error);
    VemoToast.show(isWaiting.test(text) ? '已发送申请，请等待对方验证' : text, 4000);
  }
}
