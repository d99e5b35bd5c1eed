import type { ChatMessage } from '@/service';

/** In the order of the menu. Pictures put other things first. */
const order = ['copy', 'forward', 'fav', 'recall', 'reply', 'multi', 'translate', 'delete'] as const;
const pictureOrder = ['emoji', 'forward', 'delete', 'multi', 'recall', 'fav', 'reply'] as const;

export type MessageActionId = (typeof order)[number] | (typeof pictureOrder)[number];

export const messageActions: Record<MessageActionId, { label: string; feature?: string }> = {
  copy: { label: '复制' },
  forward: { label: '转发', feature: 'msg_forward' },
  fav: { label: '收藏', feature: 'msg_favorite' },
  recall: { label: '撤回', feature: 'msg_recall' },
  reply: { label: '回复', feature: 'msg_quote' },
  multi: { label: '多选', feature: 'msg_multi' },
  emoji: { label: '添加表情', feature: 'chat_emoji' },
  translate: { label: '翻译', feature: 'msg_translate' },
  delete: { label: '删除' },
};

interface Viewer {
  isVisible(feature: string): boolean;
  canRecall(message: ChatMessage): boolean;
  /** The owner or an admin of the group: no switch keeps them from recalling. */
  isManager: boolean;
}

/** What the menu of a message offers to this user. */
export function actionsFor(
  message: ChatMessage,
  { isVisible, canRecall, isManager }: Viewer,
): MessageActionId[] {
  const hasText = message.msgType === 'text' && message.text !== '';
  const fits: Partial<Record<MessageActionId, boolean>> = {
    copy: hasText,
    translate: hasText,
    forward: !message.isVoice,
    reply: canQuote(message),
    recall: canRecall(message),
  };
  return (message.isImage ? pictureOrder : order).filter((id) => {
    const { feature } = messageActions[id];
    return (fits[id] ?? true) && (!feature || (id === 'recall' && isManager) || isVisible(feature));
  });
}

function canQuote(message: ChatMessage): boolean {
  return (
    !message.isRecalled && !['system', 'voice', 'red_packet', 'transfer', 'call'].includes(message.msgType)
  );
}
