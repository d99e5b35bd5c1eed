import { defineConfig } from '@playwright/test';
import { findChromium } from './scripts/browser.mjs';

/** Each worker runs its own local service (see e2e/app.ts), so tests of different files can't disturb each other. */
export default defineConfig({
  testDir: 'e2e',
  outputDir: 'test-results',
  timeout: 45_000,
  expect: { timeout: 10_000 },
  workers: process.env.CI ? 4 : 6,
  retries: process.env.CI ? 1 : 0,
  reporter: process.env.CI ? [['list']] : 'list',
  use: {
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    hasTouch: true,
    isMobile: true,
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    // Each test has a new browser; keeping the app in it would only cost time. See e2e/offline.spec.ts.
    serviceWorkers: 'block',
    // Filming every test takes an eighth of the time; the snapshots and the last picture tell enough.
    trace: { mode: 'retain-on-failure', screenshots: false, snapshots: true },
    screenshot: 'only-on-failure',
    launchOptions: { executablePath: findChromium() },
  },
});
