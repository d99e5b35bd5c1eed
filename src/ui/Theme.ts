type ThemeMode = 'light' | 'dark' | 'system';

let mode: ThemeMode = 'light';
/** Of the open pages that look the same in every theme; the last one counts. */
let heldBarColours: readonly { colour: string }[] = [];

/** Puts a mode in force; "system" follows the device from then on. */
export function applyTheme(newMode: ThemeMode): void {
  mode = newMode;
  const deviceIsDark = matchMedia('(prefers-color-scheme: dark)');
  const theme = mode === 'dark' || (mode === 'system' && deviceIsDark.matches) ? 'dark' : 'light';
  const { dataset } = document.documentElement;
  const before = dataset.theme;
  if (before === theme) return;

  const change = () => {
    dataset.theme = theme;
    colourSystemBars();
  };
  if (!before) {
    change();
    deviceIsDark.addEventListener('change', () => applyTheme(mode));
  } else if (document.startViewTransition && !matchMedia('(prefers-reduced-motion: reduce)').matches) {
    // A page in the background skips the transition and changes all the same.
    document.startViewTransition(change).ready.catch(() => {});
  } else {
    change();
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
