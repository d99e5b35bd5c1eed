/*
 * Builds the buttons of the selection bar by joining a fixed catalogue, which gives order and
 * looks, with a table of functions that do the work. Part of that table is filled from outside
 * through `registerSelectionActions`; an entry without a function is left out. Pressing a button
 * runs its function on the messages marked at that moment.
 */
import { errorText, longToastMs } from '@/base';
import type { ChatMessage } from '@/service';
import { FolderIcon, type IconView, ShareIcon, TrashIcon, UndoIcon, UploadIcon, VemoToast } from '@/ui';
import type { ChatStore } from '../ChatStore';
import type { ChatSelection, SelectionPurpose } from './ChatSelection';

interface SelectionAction {
  label: string;
  icon: IconView;
  purpose: SelectionPurpose;
  isFor?(chat: ChatStore): boolean;
}

/** In the order of the bar. */
const catalogue = {
  recall: {
    label: '撤回',
    icon: UndoIcon,
    purpose: 'act',
    isFor: ({ state: { group } }) => group.isManager || group.isOwner,
  },
  fav: { label: '收藏', icon: FolderIcon, purpose: 'act' },
  delete: { label: '删除', icon: TrashIcon, purpose: 'act' },
  export: { label: '导出', icon: UploadIcon, purpose: 'act' },
  send: { label: '发送', icon: ShareIcon, purpose: 'record' },
} satisfies Record<string, SelectionAction>;

type ActionId = keyof typeof catalogue;
/** Gets the marked messages, oldest first. True ends the selection. */
type Run = (messages: readonly ChatMessage[], chat: ChatStore) => boolean | Promise<boolean>;

const runs: Partial<Record<ActionId, Run>> = {
  // If nothing could be recalled, the result is false and the selection stays on.
  recall: (messages, chat) => chat.recallSelected(new Set(messages.map(({ msgId }) => msgId))) > 0,
  // The service isn't waited for, so the selection ends at once and a failure is told in a toast.
  delete(messages, chat) {
    // They are gone from the list whatever the service says.
    chat
      .hideForMe(messages.map(({ msgId }) => msgId))
      .catch((error) => VemoToast.show(errorText(error), longToastMs));
    return messages.length > 0;
  },
};

/** An action appears once the room that carries it out has registered it. */
export function registerSelectionActions(more: typeof runs): void {
  // Registering an id again replaces its function; bars already drawn keep the old one until they
  // are built anew.
  Object.assign(runs, more);
}

export function selectionActions(purpose: SelectionPurpose, chat: ChatStore) {
  const entries = Object.entries(catalogue) as [ActionId, SelectionAction][];
  return entries.flatMap(([id, { label, icon, purpose: of, isFor }]) => {
    const run = runs[id];
    // Compared with false, because an action without `isFor` gives undefined and is meant for
    // every chat.
    if (!run || of !== purpose || isFor?.(chat) === false) return [];
    const act = async (selection: ChatSelection) => {
      try {
        // A failure skips `stop`, so the messages stay marked for another try.
        if (await run(selection.chosen, chat)) selection.stop();
      } catch (error) {
        VemoToast.show(errorText(error), longToastMs);
      }
    };
    return { id, label, icon, run: act };
  });
}
