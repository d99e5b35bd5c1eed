/*
 * Shows the actions for the purpose of the selection as buttons, and nothing while no selection is
 * on. Recording also gets a button to cancel.
 */
import { useStore } from '@/base';
import { CloseIcon } from '@/ui';
import type { ChatStore } from '../ChatStore';
import type { ChatSelection } from './ChatSelection';
import css from './selection.module.css';
import { selectionActions } from './selectionActions';

/** Stands in the composer's place while messages are being selected. */
export function SelectionBar({ chat, selection }: { chat: ChatStore; selection: ChatSelection }) {
  // Only the purpose is watched. Marking rows needn't repaint the bar, since an action reads the
  // marked messages when it is pressed.
  const purpose = useStore(selection, (state) => state.purpose);
  if (!purpose) return null;
  return (
    <div className={css.bar} role="toolbar" aria-label="已选消息">
      {selectionActions(purpose, chat).map(({ id, label, icon: Icon, run }) => (
        <button key={id} type="button" className={css.action} onClick={() => void run(selection)}>
          <Icon size={24} />
          {label}
        </button>
      ))}
      {purpose === 'record' && (
        <button type="button" className={css.action} onClick={() => selection.stop()}>
          <CloseIcon size={24} />
          取消
        </button>
      )}
    </div>
  );
}
