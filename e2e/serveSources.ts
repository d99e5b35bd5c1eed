import { basename } from 'node:path';
import { fileURLToPath } from 'node:url';
import { test } from '@playwright/test';
import react from '@vitejs/plugin-react';
import { build, type PreviewServer, preview } from 'vite';
import { initialsPlugin } from '../src/letters/initialsPlugin';

/**
 * Builds the page of a test file (`e2e/nav/index.html` for `nav.spec.ts` or `nav.bench.ts`) and serves it. Gives the address of a path,
 * once the tests run. Built pages load several times faster than hundreds of single sources.
 */
export function serveSources(): (path: string) => string {
  let server: PreviewServer;

  test.beforeAll(async ({ browserName: _ }, info) => {
    const root = fileURLToPath(new URL('..', import.meta.url));
    const outDir = info.outputPath('page');
    const shared = { root, configFile: false, logLevel: 'error' } as const;
    await build({
      ...shared,
      publicDir: false,
      plugins: [react(), initialsPlugin()],
      resolve: { alias: { '@': fileURLToPath(new URL('../src', import.meta.url)) } },
      worker: { format: 'es' },
      build: {
        outDir,
        minify: false,
        target: 'chrome111',
        rolldownOptions: { input: `e2e/${basename(info.file).split('.')[0]}/index.html` },
      },
    });
    server = await preview({
      ...shared,
      build: { outDir },
      preview: { host: '127.0.0.1', port: 0 },
    });
  });

  test.afterAll(() => server?.close());

  return (path) => server.resolvedUrls!.local[0] + path;
}
