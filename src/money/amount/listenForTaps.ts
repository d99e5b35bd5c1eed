/** A finger that moves further than this doesn't tap. */
const slopPx = 16;

interface Tap {
  /** Where the finger came down. */
  x: number;
  y: number;
  key: Element;
  isHeard: boolean;
}

/**
 * Presses the keys on `ground` that fingers tap, in the order of the fingers. Browsers wouldn't: they give no click to
 * fingers that rest on the screen together, as two quick thumbs do, and on a busy phone a late one to the others. What
 * clicks without a finger goes its usual way. Call the returned function to stop.
 */
export function listenForTaps(ground: Element): () => void {
  const taps = new Map<number, Tap>();

  const press = (finger: number, timeStamp: number) => {
    const tap = taps.get(finger);
    if (!tap || tap.isHeard) return;
    tap.isHeard = true;
    const place = { clientX: tap.x, clientY: tap.y };
    const options = { bubbles: true, cancelable: true, detail: 1, pointerType: 'touch', ...place };
    const click = new PointerEvent('click', options);
    // Whoever tells a second tap from the first goes by the time of the finger.
    Object.defineProperty(click, 'timeStamp', { value: timeStamp });
    tap.key.dispatchEvent(click);
  };

  const onStart = ({ touches, changedTouches, timeStamp }: TouchEvent) => {
    // The browser uses these numbers again, and may have kept the end of an earlier touch to itself.
    for (const { identifier } of changedTouches) taps.delete(identifier);
    for (const { identifier } of touches) press(identifier, timeStamp);
    for (const { identifier, clientX: x, clientY: y } of changedTouches) {
      // The keys may have come under the finger only just now, which the event doesn't know.
      const key = document.elementFromPoint(x, y)?.closest('button');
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
      if (!taps.has(identifier)) continue;
      // Or the browser might click as well.
      event.preventDefault();
      press(identifier, event.timeStamp);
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
