import { useRef } from 'react';
import { nav } from '@/nav';
import { vibration } from '@/platform';
import css from './menu.module.css';
import { areaIn, placePopup, popupWidth } from './placeMenu';
import { useScreen } from './useScreen';

interface VemoPopupAction {
  id: string;
  label: string;
  /** Shown in red. */
  destructive?: boolean;
}

interface PopupMenuOptions {
  actions: readonly VemoPopupAction[];
  /** What was pressed; the menu opens beside it. */
  anchorRect?: DOMRect;
  /** Where the finger was, for when there is no such element. */
  globalPosition: { x: number; y: number };
}

/** The menu of a long press. Gives the id of the chosen action, or none. */
export function showVemoPopupMenu(options: PopupMenuOptions): Promise<string | undefined> {
  return nav.show<string>('popup', (close) => <PopupMenu {...options} close={close} />, {
    barrier: 'transparent',
    label: '操作菜单',
  });
}

const rowHeight = 48;

function PopupMenu({
  actions,
  anchorRect,
  globalPosition: { x, y },
  close,
}: PopupMenuOptions & { close: (id?: string) => void }) {
  const layer = useRef<HTMLDivElement>(null);
  const screen = useScreen(layer);
  const rect = anchorRect ?? new DOMRect(x, y, 0, 0);
  const place = screen && placePopup(areaIn(screen, rect), rowHeight * actions.length, screen);
  return (
    <div ref={layer} className={`${css.layer} ${css.passing}`}>
      {place && (
        <div className={css.popup} role="menu" style={{ ...place, width: popupWidth }}>
          {actions.map(({ id, label, destructive }) => (
            <button
              key={id}
              type="button"
              role="menuitem"
              className={`${css.action} ${destructive ? css.destructive : ''}`}
              onClick={() => {
                vibration.vibrate(8);
                close(id);
              }}
            >
              {label}
            </button>
          ))}
        </div>
      )}
    </div>
  );
}
