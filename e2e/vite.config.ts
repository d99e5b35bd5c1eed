import { existsSync, readdirSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { initialsPlugin } from '../src/peopleList/initialsPlugin.ts';
import { databaseWorkerPlugin } from '../src/platform/databaseWorkerPlugin.ts';

const root = fileURLToPath(new URL('..', import.meta.url));
const pages = readdirSync(new URL('.', import.meta.url))
  .map((folder) => `e2e/${folder}/index.html`)
  .filter((page) => existsSync(root + page));

/** The small pages on which tests and timings try one room without the app around it: `e2e/nav/index.html`, … */
export default defineConfig({
  root,
  publicDir: false,
  plugins: [react(), databaseWorkerPlugin(), initialsPlugin()],
  resolve: { alias: { '@': fileURLToPath(new URL('../src', import.meta.url)) } },
  worker: { format: 'es' },
  build: {
    outDir: '.cache/testPages',
    minify: false,
    target: 'chrome111',
    rolldownOptions: { input: pages },
  },
});
