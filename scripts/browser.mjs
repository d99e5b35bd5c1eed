import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

function findOnPath(...names) {
  const folders = (process.env.PATH ?? '').split(delimiter);
  return names.flatMap((name) => folders.map((folder) => join(folder, name))).find(existsSync);
}

/** The system's Chromium: CHROMIUM_PATH, or the first one on the PATH. */
export function findChromium() {
  return (
    process.env.CHROMIUM_PATH ||
    findOnPath('chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable')
  );
}

/** Whether there is WebKit's driver, and a display without a screen for its window. */
export const hasWebKit = () => Boolean(findOnPath('WebKitWebDriver') && findOnPath('Xvfb'));

const hasChineseFont = () =>
  spawnSync('fc-list', [':lang=zh-cn', 'family'], { encoding: 'utf8' }).stdout?.trim().length > 0;

const canInstall = () => process.getuid?.() === 0 && spawnSync('apt-get', ['--version']).status === 0;

function installPackages(what, packages) {
  console.log(`Installing ${what} …`);
  const apt = (...args) =>
    spawnSync('apt-get', args, {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    });
  apt('update', '-q');
  apt('install', '-y', '-q', '--no-install-recommends', ...packages);
}

/** Brings Chromium and fonts from the system's packages when that is possible, else says what is missing. */
export function ensureBrowser() {
  if (findChromium() && hasChineseFont()) return;
  const packages = ['chromium', 'fonts-noto-cjk', 'fonts-noto-color-emoji'];
  if (!canInstall()) {
    if (findChromium())
      return console.warn('No Chinese font is installed: pictures of pages will look wrong.');
    console.error(
      `The browser tests need Chromium. Install it (Debian: sudo apt-get install ${packages.join(' ')}), or set CHROMIUM_PATH.`,
    );
    process.exit(1);
  }
  installPackages('Chromium and fonts', packages);
  if (!findChromium()) {
    console.error('Chromium could not be installed.');
    process.exit(1);
  }
}

/** Brings WebKit's driver likewise. Without it the other tests run all the same. */
export function ensureWebKit() {
  const packages = ['webkit2gtk-driver', 'xvfb'];
  if (!hasWebKit() && canInstall()) installPackages('WebKit', packages);
  if (!hasWebKit())
    console.warn(
      `The run in WebKit is skipped: no driver (Debian: sudo apt-get install ${packages.join(' ')}).`,
    );
}
