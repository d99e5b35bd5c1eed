import { defineConfig } from '@playwright/test';
import tests from '../playwright.config';

/** Timings, not tests: they print medians and fail only when something doesn't work. */
export default defineConfig({
  ...tests,
  // Recording takes a good part of the time that is measured.
  use: { ...tests.use, trace: 'off' },
  testDir: '.',
  testMatch: '*.bench.ts',
  timeout: 300_000,
  workers: 1,
  reporter: 'line',
});
