import { type JsonMap, textOf } from '@/base';
import { nav } from '@/nav';
import type { ChatMessage } from '@/service';
import { VemoToast } from '@/ui';

/** Opens the moment behind a card, which shows what the card knows of it until the rest is there. */
export async function openSharedMoment(message: ChatMessage): Promise<void> {
  const { momentShareId: momentId, momentShareThumb: thumb, content } = message;
  if (!momentId) return VemoToast.showSnackBar('动态无效');
  const user: JsonMap = {
    user_id: content.user_id,
    nickname: message.momentShareNick,
    avatar: textOf(content.avatar),
  };
  const moment: JsonMap = {
    moment_id: momentId,
    user_id: content.user_id,
    content: message.momentShareText,
    images: thumb ? [thumb] : [],
    user,
  };
  await nav.open('moment-detail', { momentId, moment });
}
