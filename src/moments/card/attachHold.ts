const holdMs = 400;
const slopPx = 10;

interface Hold {
  onStart(x: number, y: number): void;
  onMove(x: number, y: number): void;
  onEnd(): void;
  /** Something else took the finger. */
  onCancel(): void;
}

/**
 * Lets an element be held, and the finger then slide while nothing scrolls. The click at its end is swallowed. Give
 * the element `user-select: none`.
 */
export function attachHold(element: HTMLElement, hold: Hold): () => void {
  let start: { x: number; y: number } | null = null;
  let timer = 0;
  let isHeld = false;
  let swallowsClick = false;

  const leave = () => {
    clearTimeout(timer);
    start = null;
    isHeld = false;
  };
  const listeners = new AbortController();
  const { signal } = listeners;
  element.addEventListener(
    'pointerdown',
    ({ button, isPrimary, clientX: x, clientY: y, target }) => {
      swallowsClick = false;
      if (button !== 0 || !isPrimary) return;
      if (target instanceof Element && target.closest('[data-holds-nothing]')) return;
      start = { x, y };
      timer = window.setTimeout(() => {
        isHeld = true;
        swallowsClick = true;
        hold.onStart(x, y);
      }, holdMs);
    },
    { signal },
  );
  window.addEventListener(
    'pointermove',
    ({ clientX: x, clientY: y }) => {
      if (isHeld) hold.onMove(x, y);
      else if (start && Math.hypot(x - start.x, y - start.y) > slopPx) leave();
    },
    { signal },
  );
  window.addEventListener(
    'pointerup',
    () => {
      const wasHeld = isHeld;
      leave();
      if (wasHeld) hold.onEnd();
    },
    { signal },
  );
  window.addEventListener(
    'pointercancel',
    () => {
      const wasHeld = isHeld;
      leave();
      if (wasHeld) hold.onCancel();
    },
    { signal },
  );
  // Whoever else drags with the mouse or the finger has to wait.
  const keepFromOthers = (event: Event) => {
    if (!isHeld) return;
    event.stopImmediatePropagation();
    if (event.cancelable) event.preventDefault();
  };
  element.addEventListener('touchmove', keepFromOthers, { signal, passive: false });
  window.addEventListener('mousemove', keepFromOthers, { signal, capture: true });
  element.addEventListener('contextmenu', (event) => event.preventDefault(), { signal });
  element.addEventListener(
    'click',
    (event) => {
      if (!swallowsClick) return;
      swallowsClick = false;
      event.preventDefault();
      event.stopPropagation();
    },
    { signal, capture: true },
  );
  return () => {
    listeners.abort();
    if (isHeld) hold.onCancel();
    leave();
  };
}
