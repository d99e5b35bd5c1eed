import { flushSync } from 'react-dom';

/** A finger that moves further than this doesn't tap. */
const slopPx = 16;

interface Tap {
  /** Where the finger came down. */
  x: number;
  y: number;
  key: HTMLButtonElement;
  isHeard: boolean;
}

/**
 * Presses the keys on `ground` that fingers tap, in the order in which they came down. Browsers wouldn't: they give no
 * click to fingers that rest on the screen together, as two quick thumbs do, and on a busy phone a late one to the
 * others. What clicks without a finger goes its usual way. Call the returned function to stop.
 */
export function listenForTaps(ground: Element): () => void {
  /** By finger, the earliest first. */
  const taps = new Map<number, Tap>();

  const press = (tap: Tap, timeStamp: number) => {
    // Another page may have come over the key, or its own may be on its way out.
    if (tap.isHeard || tap.key.closest('[aria-hidden], [inert]')) return;
    tap.isHeard = true;
    const place = { clientX: tap.x, clientY: tap.y };
    const options = { bubbles: true, cancelable: true, detail: 1, pointerType: 'touch', ...place };
    const click = new PointerEvent('click', options);
    // Whoever tells a second tap from the first goes by the time of the finger.
    Object.defineProperty(click, 'timeStamp', { value: timeStamp });
    // What the next tap finds depends on this one.
    flushSync(() => tap.key.dispatchEvent(click));
  };

  const onStart = ({ touches, changedTouches }: TouchEvent) => {
    // The end of an earlier touch may never have come, and the browser uses its number again.
    if (touches.length === changedTouches.length) taps.clear();
    for (const { identifier, clientX: x, clientY: y } of changedTouches) {
      // The keys may have come under the finger only just now, which the event doesn't know.
      const key = document.elementFromPoint(x, y)?.closest('button');
      taps.delete(identifier);
      if (key && ground.contains(key)) taps.set(identifier, { x, y, key, isHeard: false });
    }
  };
  const onMove = ({ changedTouches }: TouchEvent) => {
    for (const { identifier, clientX, clientY } of changedTouches) {
      const tap = taps.get(identifier);
      if (tap && Math.hypot(clientX - tap.x, clientY - tap.y) > slopPx) taps.delete(identifier);
    }
  };
  const onEnd = (event: TouchEvent) => {
    for (const { identifier } of event.changedTouches) {
      const lifted = taps.get(identifier);
      // While the page scrolls, nothing is tapped, and nothing can be prevented.
      if (lifted && event.cancelable) {
        event.preventDefault();
        for (const tap of taps.values()) {
          // What sends the amount off waits for its own finger.
          if (tap === lifted || tap.key.type !== 'submit') press(tap, event.timeStamp);
          if (tap === lifted) break;
        }
      }
      taps.delete(identifier);
    }
  };
  const onCancel = ({ changedTouches }: TouchEvent) => {
    for (const { identifier } of changedTouches) taps.delete(identifier);
  };

  const end = new AbortController();
  const options = { signal: end.signal, capture: true, passive: true };
  addEventListener('touchstart', onStart, options);
  addEventListener('touchmove', onMove, options);
  addEventListener('touchend', onEnd, { ...options, passive: false });
  addEventListener('touchcancel', onCancel, options);
  return () => end.abort();
}
