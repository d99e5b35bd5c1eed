import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';
import { databaseWorkerPlugin } from './src/platform/databaseWorkerPlugin.ts';
import { serviceWorkerPlugin } from './src/platform/serviceWorkerPlugin.ts';

const localService = `http://127.0.0.1:${process.env.PORT ?? '8002'}`;

export default defineConfig({
  plugins: [react(), databaseWorkerPlugin(), serviceWorkerPlugin()],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  // The SQLite package finds its .wasm file beside itself; bundling ahead of time would move it away.
  optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm'] },
  worker: { format: 'es' },
  build: {
    target: 'chrome111',
    assetsInlineLimit: 2048,
    // These doors hold no code of their own. So whoever needs one control doesn't load the whole room.
    rolldownOptions: {
      treeshake: { moduleSideEffects: (id) => !/\/src\/(ui|bubbles)\/index\.ts$/.test(id) },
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
    silent: 'passed-only',
  },
});
