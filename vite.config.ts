import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';
import { mapFramesPlugin } from './src/location/frame/mapFramesPlugin.ts';
import { initialsPlugin } from './src/peopleList/initialsPlugin.ts';
import { databaseWorkerPlugin } from './src/platform/databaseWorkerPlugin.ts';
import { serviceWorkerPlugin } from './src/platform/serviceWorkerPlugin.ts';

const localService = `http://127.0.0.1:${process.env.PORT ?? '8002'}`;

/**
 * Whether a file only passes on what others export. It has no effects of its own then, so that whoever needs one
 * control doesn't load the whole room.
 */
function isPlainDoor(id: string): boolean {
  if (!/\/src\/.*\/index\.ts$/.test(id)) return false;
  const code = readFileSync(id, 'utf8').replace(/\/\*[\s\S]*?\*\/|\/\/.*/g, '');
  return /^(\s*export [^;]* from '[^']*';)*\s*$/.test(code);
}

const rolldownOptions = { treeshake: { moduleSideEffects: (id: string) => !isPlainDoor(id) } };

export default defineConfig({
  plugins: [react(), databaseWorkerPlugin(), serviceWorkerPlugin(), initialsPlugin(), mapFramesPlugin()],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  // The SQLite package finds its .wasm file beside itself; bundling ahead of time would move it away.
  optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm'] },
  worker: { format: 'es', rolldownOptions },
  build: {
    target: ['chrome111', 'safari16.4'],
    assetsInlineLimit: 2048,
    // The recognition of text is large and comes when it is used; a test watches over the first load.
    chunkSizeWarningLimit: 4000,
    // Every browser of the target knows how to preload modules.
    modulePreload: { polyfill: false },
    rolldownOptions: {
      ...rolldownOptions,
      // Few files for the first load pack better than thirty, and a new version leaves the libraries as they are.
      // The page's own script and the service worker stay what they are: each is started by its name.
      output: {
        codeSplitting: {
          groups: [
            { name: 'libraries', test: /node_modules/, tags: ['$initial'] },
            { name: 'first', test: /\/src\/(?!app\/main|platform\/serviceWorker)/, tags: ['$initial'] },
          ],
        },
      },
    },
  },
  server: {
    host: '127.0.0.1',
    port: 5173,
    proxy: { '/api': localService, '/ws': { target: localService, ws: true } },
  },
  test: {
    include: ['src/**/*.test.{ts,tsx}', 'devserver/**/*.test.ts', 'scripts/**/*.test.ts'],
    environment: 'node',
    // A thread for each file would double the work. Files share threads and packages, but none of the app's modules.
    pool: 'threads',
    isolate: false,
    setupFiles: 'scripts/freshModules.ts',
    // A busy machine takes its time with passwords.
    testTimeout: 60_000,
    unstubGlobals: true,
    unstubEnvs: true,
    silent: 'passed-only',
  },
});
