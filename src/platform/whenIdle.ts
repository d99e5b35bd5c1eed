/** Runs something once the page has nothing better to do; the returned function cancels it. */
export function whenIdle(run: () => void): () => void {
  // Safari has no idle callbacks.
  if (!('requestIdleCallback' in globalThis)) {
    const timer = setTimeout(run, 200);
    return () => clearTimeout(timer);
  }
  const wish = requestIdleCallback(run, { timeout: 2000 });
  return () => cancelIdleCallback(wish);
}
