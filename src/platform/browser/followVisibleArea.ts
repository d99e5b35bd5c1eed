/** What the browser's own bars may take without being a keyboard. */
const barHeight = 100;
/** Enough of a high field to see the line that is written first. */
const fieldHeight = 60;

/** What an on-screen keyboard covers of the window; 0 where it makes the window shorter instead. */
export function coveredHeight(): number {
  const { visualViewport: area } = window;
  if (!area) return 0;
  // A page that is zoomed in shows less of itself without being covered.
  const covered = document.documentElement.clientHeight - Math.round(area.height * area.scale);
  return covered > barHeight ? covered : 0;
}

/**
 * Keeps the whole page above the keyboard. Some browsers make the page shorter themselves; others lay the keyboard over
 * it and then move whatever has the focus into sight, and with it the title bar out of it.
 */
export function followVisibleArea(): void {
  const { visualViewport: area } = window;
  if (!area) return;
  let lastCovered = 0;
  const follow = () => {
    const covered = coveredHeight();
    const { style } = document.body;
    style.top = covered && area.scale === 1 ? `${area.pageTop}px` : '';
    if (covered === lastCovered) return;
    style.height = covered ? `calc(100% - ${covered}px)` : '';
    if (covered > lastCovered) showField();
    // Some leave the page where they had moved it.
    else if (!covered) scrollTo(0, 0);
    lastCovered = covered;
  };
  for (const type of ['resize', 'scroll']) area.addEventListener(type, follow);
}

/** The browser has brought the field into sight before the page became shorter. */
function showField(): void {
  const field = document.activeElement?.getBoundingClientRect();
  if (!field) return;
  const { bottom } = document.body.getBoundingClientRect();
  const hidden = Math.min(field.bottom, field.top + fieldHeight) - bottom;
  if (hidden <= 0) return;
  for (let box = document.activeElement!.parentElement; box; box = box.parentElement) {
    if (!/auto|scroll/.test(getComputedStyle(box).overflowY) || box.scrollHeight === box.clientHeight)
      continue;
    box.scrollTop += hidden;
    return;
  }
}
