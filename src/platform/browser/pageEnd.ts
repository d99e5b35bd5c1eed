const end = new AbortController();

/** Aborted when the user leaves the page. From then on nothing is sent, heard or stored. */
export const pageEnd = end.signal;

/**
 * A browser may keep a page that was left and bring it back with its back button. It has missed all that the other tabs
 * did, a sign-out included, and runs on for a while even when told to reload. So it ends when it is left, as any other.
 * Who has last words listens to `pagehide` in the capture phase.
 */
export function endPageWhenLeft(): void {
  window.addEventListener('pagehide', ({ persisted }) => {
    end.abort();
    if (persisted) document.body.replaceChildren();
  });
  window.addEventListener('pageshow', () => pageEnd.aborted && location.reload());
}
