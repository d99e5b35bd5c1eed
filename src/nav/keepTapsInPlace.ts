/** What a finger means as a whole. While messages are being selected, each is one large button. */
const buttons = 'button, a, [role="button"], [data-message]';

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
  const onDown = (event: PointerEvent) => {
    const target = event.target as Element;
    press = { button: target.closest<HTMLElement>(buttons), layer: layerOf(target) };
  };
  const onClick = (event: MouseEvent) => {
    // A label passes its click on without another press, and neither the keyboard nor a script has any.
    const start = press;
    press = undefined;
    if (!start || event.detail === 0 || event.defaultPrevented) return;
    const target = event.target as Element;
    if (!isElsewhere(start, target)) return;
    swallow(event);
    if (start.button?.isConnected && start.layer === layerOf(target)) start.button.click();
  };
  // On a phone it comes while the finger still rests.
  const onContextMenu = (event: MouseEvent) => {
    const isByFinger = (event as PointerEvent).pointerType === 'touch';
    if (isByFinger && press && isElsewhere(press, event.target as Element)) swallow(event);
  };
  const listeners = { pointerdown: onDown, click: onClick, contextmenu: onContextMenu };
  for (const [type, listener] of Object.entries(listeners))
    addEventListener(type, listener as EventListener, { capture: true });
  return () => {
    for (const [type, listener] of Object.entries(listeners))
      removeEventListener(type, listener as EventListener, { capture: true });
  };
}

function swallow(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}

/** Whether a button now lies where none or another one was pressed. */
function isElsewhere({ button, layer }: Press, target: Element): boolean {
  const hit = target.closest(buttons);
  if (!hit || (button && hit.contains(button))) return false;
  // A finger that comes down beside a button may still have touched it.
  if (!button || button.contains(hit)) return layer !== layerOf(hit);
  return button.isConnected || !isDrawnAnew(button, hit);
}

/** Whether the page has put the same thing in the place of what was pressed. */
function isDrawnAnew(pressed: Element, hit: Element): boolean {
  let gone = pressed;
  let now: Element | null = hit;
  for (; gone.parentElement; gone = gone.parentElement) now = now?.parentElement ?? null;
  return gone.isEqualNode(now);
}
