import { availableParallelism } from 'node:os';
import { fileURLToPath } from 'node:url';
import { defineConfig } from '@playwright/test';
import { findChromium } from './scripts/browser.mjs';

/** Each worker runs its own local service (see e2e/app.ts), so tests of different files can't disturb each other. */
export default defineConfig({
  testDir: 'e2e',
  globalSetup: fileURLToPath(new URL('e2e/buildAll.ts', import.meta.url)),
  outputDir: 'test-results',
  // Generous, so that a slow or busy machine passes too; a test that passes loses nothing.
  timeout: 120_000,
  expect: { timeout: 30_000 },
  // On a busy machine the browser now and then takes a swipe for a tap. What fails twice is broken.
  retries: process.env.CI ? 1 : 0,
  // Each has a browser and a service beside it.
  workers: Math.max(1, Math.min(6, Math.floor(availableParallelism() / 2))),
  reporter: 'list',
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
