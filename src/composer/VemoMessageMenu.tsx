/*
 * Opens a popup menu beside a pressed message and resolves to the id of the tapped action. The
 * caller gives the anchor and the actions; the menu measures its own layer, has its place worked
 * out from that, and closes the popup with the id. Drawing takes two steps, as there is no place
 * until the layer has been measured.
 */
import { useRef } from 'react';
import { nav } from '@/nav';
import { vibration } from '@/platform';
import { useScreen } from '@/ui';
import { type MenuAnchor, menuWidth, placeMessageMenu } from './placeMessageMenu';
import css from './VemoMessageMenu.module.css';
import { VemoMessageMenuIcon } from './VemoMessageMenuIcon';

interface VemoMessageMenuAction {
  /** Also chooses the icon. */
  id: string;
  label: string;
}

/** The dark menu of a pressed message. Gives the id of the chosen action, or none. */
export function showVemoMessageMenu<Action extends VemoMessageMenuAction>(
  anchor: MenuAnchor,
  actions: readonly Action[],
): Promise<Action['id'] | undefined> {
  // A short buzz confirms the long press before the menu is drawn; a tap on an item gives a
  // shorter one.
  vibration.vibrate(12);
  return nav.show<string>('popup', (close) => <Menu anchor={anchor} actions={actions} close={close} />, {
    barrier: '#00000033',
    label: '消息菜单',
  });
}

interface MenuProps {
  anchor: MenuAnchor;
  actions: readonly VemoMessageMenuAction[];
  /**
   * Called without an id it means that nothing was chosen.
   */
  close: (id?: string) => void;
}

function Menu({ anchor, actions, close }: MenuProps) {
  // This layer is rendered even while there is no place for the menu, since it has to be in the
  // document to be measured.
  const layer = useRef<HTMLDivElement>(null);
  const screen = useScreen(layer);
  // The anchor is moved from window coordinates to those of the layer, in which the menu is
  // positioned. With an anchor x of 200 and a layer whose left edge is at 40, the menu is placed
  // around 160.
  const place =
    screen &&
    placeMessageMenu(
      { x: anchor.x - screen.left, top: anchor.top - screen.top, bottom: anchor.bottom - screen.top },
      actions.length,
      screen,
    );
  return (
    <div ref={layer} className={css.layer}>
      {place && (
        <div
          role="menu"
          className={`${css.menu} ${place.isBelow ? css.below : ''}`}
          style={{ left: place.left, top: place.top, width: menuWidth }}
        >
          <div className={css.box}>
            {actions.map(({ id, label }) => (
              <button
                key={id}
                type="button"
                role="menuitem"
                className={css.item}
                onClick={() => {
                  vibration.vibrate(8);
                  close(id);
                }}
              >
                <VemoMessageMenuIcon id={id} size={23} />
                <span className={css.label}>{label}</span>
              </button>
            ))}
          </div>
          <span className={css.arrow} style={{ left: place.arrowX }} />
        </div>
      )}
    </div>
  );
}
