/*
 * Opens a menu under a button and resolves with what was chosen. The button is measured first,
 * then a popup layer is shown, and the menu appears in it once the layer's own screen is known. An
 * item closes it with its id; a press on the bare layer closes it with none.
 */
import { useEffect, useRef } from 'react';
import { nav } from '@/nav';
import { vibration } from '@/platform';
import type { IconView } from '../icons';
import css from './menu.module.css';
import { areaIn, placePlus, plusWidth } from './placeMenu';
import { useScreen } from './useScreen';

interface PlusMenuItem {
  id: string;
  label: string;
  icon: IconView;
}

interface PlusMenuOptions {
  /** The button that the menu hangs from. */
  anchor: HTMLElement | null;
  items: readonly PlusMenuItem[];
}

export const VemoPlusMenu = {
  /** The dark menu under a plus button. Gives the id of the chosen item, or none. */
  async show({ anchor, items }: PlusMenuOptions): Promise<string | undefined> {
    // Without a button it resolves at once, just as when nothing is chosen.
    if (!anchor) return undefined;
    vibration.vibrate(8);
    // Measured once, before opening: the menu doesn't follow a button that moves later.
    const rect = anchor.getBoundingClientRect();
    return nav.show<string>('popup', (close) => <PlusMenu rect={rect} items={items} close={close} />, {
      barrier: 'transparent',
      label: '更多操作',
    });
  },
};

interface PlusMenuProps {
  rect: DOMRect;
  items: readonly PlusMenuItem[];
  close: (id?: string) => void;
}

function PlusMenu({ rect, items, close }: PlusMenuProps) {
  const layer = useRef<HTMLDivElement>(null);
  const screen = useScreen(layer);

  useEffect(() => {
    const element = layer.current!;
    const onDown = (event: Event) => {
      // Presses on the menu have another target and go on to become clicks.
      if (event.target !== element) return;
      // The menu is gone before the finger lifts; the tap must not land on what lies below.
      event.preventDefault();
      close();
    };
    // The listener must not be passive, or the browser would ignore `preventDefault`. Preventing
    // the touch also keeps back the mouse press that would follow it.
    element.addEventListener('touchstart', onDown, { passive: false });
    element.addEventListener('mousedown', onDown);
    return () => {
      element.removeEventListener('touchstart', onDown);
      element.removeEventListener('mousedown', onDown);
    };
  }, [close]);

  const place = screen && placePlus(areaIn(screen, rect), screen);
  return (
    <div ref={layer} className={css.layer}>
      {place && (
        <div className={css.plus} role="menu" style={{ ...place, width: plusWidth }}>
          {items.map(({ id, label, icon: Icon }) => (
            <button key={id} type="button" role="menuitem" className={css.item} onClick={() => close(id)}>
              <Icon size={22} />
              {label}
            </button>
          ))}
        </div>
      )}
    </div>
  );
}
