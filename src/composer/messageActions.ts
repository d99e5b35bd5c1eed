import { kindOf } from '@/bubbles';
import type { ChatMessage } from '@/service';

export interface MessageAction {
  label: string;
  /** Its switch hides or blocks the action. */
  feature?: string;
}

/** In the order of the menu. */
const catalogue = {
  copy: { label: '复制' },
  forward: { label: '转发', feature: 'msg_forward' },
  fav: { label: '收藏', feature: 'msg_favorite' },
  recall: { label: '撤回', feature: 'msg_recall' },
  reply: { label: '回复', feature: 'msg_quote' },
  multi: { label: '多选', feature: 'msg_multi' },
  translate: { label: '翻译', feature: 'msg_translate' },
  delete: { label: '删除' },
} satisfies Record<string, MessageAction>;

export type MessageActionId = keyof typeof catalogue | 'emoji';

/** Actions of some kinds alone, which name them in their menus, stand here too. */
export const messageActions = new Map<string, MessageAction>([
  ...Object.entries(catalogue),
  ['emoji', { label: '添加表情', feature: 'chat_emoji' }],
]);

interface Viewer {
  isVisible(feature: string): boolean;
  canRecall(message: ChatMessage): boolean;
  /** The owner or an admin of the group: no switch keeps them from recalling. */
  isManager: boolean;
}

/** What the menu of a message offers to this user. */
export function actionsFor(message: ChatMessage, { isVisible, canRecall, isManager }: Viewer): string[] {
  const { menu = Object.keys(catalogue), without = [] } = kindOf(message);
  const hasText = message.msgType === 'text' && message.text !== '';
  const fits: Partial<Record<string, boolean>> = {
    copy: hasText,
    translate: hasText,
    recall: canRecall(message),
  };
  return menu.filter((id) => {
    const feature = messageActions.get(id)?.feature;
    const isOn = !feature || (id === 'recall' && isManager) || isVisible(feature);
    return isOn && (fits[id] ?? true) && !without.includes(id);
  });
}
