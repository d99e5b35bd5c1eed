import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

/** The system's Chromium: CHROMIUM_PATH, or the first one on the PATH. */
export function findChromium() {
  if (process.env.CHROMIUM_PATH) return process.env.CHROMIUM_PATH;
  const folders = (process.env.PATH ?? '').split(delimiter);
  return names.flatMap((name) => folders.map((folder) => join(folder, name))).find(existsSync);
}

const hasChineseFont = () =>
  spawnSync('fc-list', [':lang=zh-cn', 'family'], { encoding: 'utf8' }).stdout?.trim().length > 0;

/** Brings Chromium and fonts from the system's packages when that is possible, else says what is missing. */
export function ensureBrowser() {
  if (findChromium() && hasChineseFont()) return;
  const packages = ['chromium', 'fonts-noto-cjk', 'fonts-noto-color-emoji'];
  if (process.getuid?.() !== 0 || spawnSync('apt-get', ['--version']).status !== 0) {
    if (findChromium())
      return console.warn('No Chinese font is installed: pictures of pages will look wrong.');
    console.error(
      `The browser tests need Chromium. Install it (Debian: sudo apt-get install ${packages.join(' ')}), or set CHROMIUM_PATH.`,
    );
    process.exit(1);
  }
  console.log('Installing Chromium and fonts …');
  const apt = (...args) =>
    spawnSync('apt-get', args, {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    });
  apt('update', '-q');
  apt('install', '-y', '-q', '--no-install-recommends', ...packages);
  if (!findChromium()) {
    console.error('Chromium could not be installed.');
    process.exit(1);
  }
}
