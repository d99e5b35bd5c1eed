/** What a finger means as a whole. While messages are being selected, each is one large button. */
const buttons = 'button, a, [role="button"], [data-message] > *';

/** Where a finger came down: what it touches may be gone from there when it lifts. */
interface Press {
  button: HTMLElement | null;
  layer: Element | null;
}

const layerOf = (element: Element) => element.closest('[data-kind]');

/**
 * When something moves or appears between the start of a tap and its end, the browser gives the click to what lies
 * there now. Here it goes to the button that the finger came down on, or to none if that one is gone or covered. Call
 * the returned function to stop.
 */
export function keepTapsInPlace(): () => void {
  let press: Press | undefined;
  const onDown = (event: Event) => {
    const target = event.target as Element;
    press = { button: target.closest<HTMLElement>(buttons), layer: layerOf(target) };
  };
  const onEnd = (event: Event) => {
    const start = press;
    const target = event.target as Element;
    const isClick = event.type === 'click';
    // A label passes its click on without another press, and neither the keyboard nor a script has any.
    if (isClick) press = undefined;
    // A phone opens menus while the finger still rests.
    const isByFinger = isClick
      ? (event as MouseEvent).detail > 0
      : (event as PointerEvent).pointerType === 'touch';
    if (!start || !isByFinger || event.defaultPrevented || !isElsewhere(start, target)) return;
    event.preventDefault();
    event.stopPropagation();
    if (isClick && start.button?.isConnected && start.layer === layerOf(target)) start.button.click();
  };
  const listeners = [
    ['pointerdown', onDown],
    ['click', onEnd],
    ['contextmenu', onEnd],
  ] as const;
  for (const [type, listener] of listeners) addEventListener(type, listener, true);
  return () => {
    for (const [type, listener] of listeners) removeEventListener(type, listener, true);
  };
}

/** Whether a button now lies where none or another one was pressed. */
function isElsewhere({ button, layer }: Press, target: Element): boolean {
  const hit = target.closest(buttons);
  if (!hit || hit.contains(button)) return false;
  if (layer !== layerOf(hit)) return true;
  // A finger that comes down beside a button may still have touched it.
  if (!button || button.contains(hit)) return false;
  // One that looks the same may have been put in its place.
  return button.isConnected || !button.isEqualNode(hit);
}
