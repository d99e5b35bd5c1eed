/** What a finger means as a whole. What is no button, yet is tapped like one, says so by `data-tap`. */
const buttons = 'button, a, [role="button"], [role="link"], [data-tap]';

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
    // A mouse clicks only what lies under it both times, by the browser's own rule.
    press =
      event.pointerType === 'mouse'
        ? undefined
        : { button: target.closest<HTMLElement>(buttons), layer: layerOf(target) };
  };
  /** Hears the click, and the menu that a phone opens while the finger still rests. */
  const onEnd = (event: MouseEvent) => {
    const start = press;
    const target = event.target as Element;
    const isClick = event.type === 'click';
    // A label passes its click on without another press.
    if (isClick) press = undefined;
    // The keyboard and scripts click without any.
    if (!start || (isClick && !event.detail) || event.defaultPrevented || isInPlace(start, target)) return;
    event.preventDefault();
    event.stopPropagation();
    if (isClick && start.button?.isConnected && start.layer === layerOf(target)) start.button.click();
  };
  addEventListener('pointerdown', onDown, true);
  addEventListener('click', onEnd, true);
  addEventListener('contextmenu', onEnd, true);
  return () => {
    removeEventListener('pointerdown', onDown, true);
    removeEventListener('click', onEnd, true);
    removeEventListener('contextmenu', onEnd, true);
  };
}

/** Whether a tap has hit what lay under the finger at its start. */
function isInPlace({ button, layer }: Press, target: Element): boolean {
  if (layer !== layerOf(target)) return false;
  // A finger that comes down beside a button may still have touched it.
  if (!button || button.contains(target)) return true;
  // One that looks the same may have been put in its place. In lists that one may belong to the next thing.
  const isSame = (selector: string) => {
    const gone = button.closest(selector);
    return !gone || gone.isEqualNode(target.closest(selector));
  };
  return !button.isConnected && isSame(buttons) && isSame('li, article, [data-message]');
}
