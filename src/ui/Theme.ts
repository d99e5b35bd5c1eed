type ThemeMode = 'light' | 'dark' | 'system';

let mode: ThemeMode = 'light';
/** Until the preferences have told the mode. */
let isStart = true;
/** Of the open pages that look the same in every theme; the last one counts. */
let heldBarColours: readonly { colour: string }[] = [];

/** Puts a mode in force; "system" follows the device from then on. */
export function applyTheme(newMode: ThemeMode): void {
  const isFirst = isStart;
  isStart = false;
  if (isFirst || newMode !== mode) keepForStart(newMode);
  mode = newMode;
  const deviceIsDark = matchMedia('(prefers-color-scheme: dark)');
  if (isFirst) deviceIsDark.addEventListener('change', () => applyTheme(mode));
  const theme = mode === 'dark' || (mode === 'system' && deviceIsDark.matches) ? 'dark' : 'light';
  const { dataset } = document.documentElement;
  if (!isFirst && dataset.theme === theme) return;

  const change = () => {
    dataset.theme = theme;
    colourSystemBars();
  };
  const isAnimated = !isFirst && !matchMedia('(prefers-reduced-motion: reduce)').matches;
  // A page in the background skips the transition and changes all the same.
  if (isAnimated && document.startViewTransition) document.startViewTransition(change).ready.catch(() => {});
  else change();
}

/**
 * The next start looks there before its first paint (`index.html`). Only a change is written, so that a tab with an
 * older mode leaves the newer one alone.
 */
function keepForStart(mode: ThemeMode): void {
  try {
    localStorage.setItem('theme', mode);
  } catch {
    // Refused by the browser: the start is light then, until the preferences are read.
  }
}

/** For pages that are white in every theme: the system's bars are too, until the returned function is called. */
export function whitenSystemBars(): () => void {
  return holdSystemBars('#ffffff');
}

/** The same for pages that are black in every theme. */
export function blackenSystemBars(): () => void {
  return holdSystemBars('#000000');
}

function holdSystemBars(colour: string): () => void {
  const held = { colour };
  heldBarColours = [...heldBarColours, held];
  colourSystemBars();
  return () => {
    heldBarColours = heldBarColours.filter((other) => other !== held);
    colourSystemBars();
  };
}

/** The device's status and navigation bars take their colour from this tag, and their icons from its brightness. */
function colourSystemBars(): void {
  let meta = document.querySelector<HTMLMetaElement>('meta[name="theme-color"]');
  if (!meta) {
    meta = document.createElement('meta');
    meta.name = 'theme-color';
    document.head.append(meta);
  }
  const ground = getComputedStyle(document.documentElement).getPropertyValue('--vemo-cell-bg').trim();
  meta.content = heldBarColours.at(-1)?.colour ?? ground;
}
