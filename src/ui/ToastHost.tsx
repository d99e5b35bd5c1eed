/*
 * Draws whatever VemoToast holds at the moment and sends a press on its button back to the store.
 * The outer status element stays in the page even while nothing is shown, since screen readers
 * announce what changes inside such an element.
 */
import { useStore } from '@/base';
import { nav } from '@/nav';
import css from './ToastHost.module.css';
import { VemoToast } from './VemoToast';

/** Stands once, after the page stack, so that a toast outlives a change of page. */
export function ToastHost() {
  const shown = useStore(VemoToast, (state) => state.shown);
  // Entries on their way out are passed over, so the place changes as soon as a sheet starts to
  // leave.
  const isOverSheet = useStore(
    nav,
    ({ entries }) => entries.findLast(({ phase }) => phase !== 'leaving')?.kind === 'sheet',
  );
  const action = shown?.action;
  const place = shown?.isToast === false ? css.snackPlace : '';
  return (
    <div className={`${css.place} ${place} ${isOverSheet ? css.overSheet : ''}`} role="status">
      {shown && (
        <div className={css.bubble}>
          {shown.content}
          {action && (
            <button
              type="button"
              className={css.action}
              onClick={() => {
                // Hiding comes first: a message that onPress shows would otherwise be hidden at
                // once.
                VemoToast.hide();
                action.onPress();
              }}
            >
              {action.label}
            </button>
          )}
        </div>
      )}
    </div>
  );
}
