import { basename } from 'node:path';
import { fileURLToPath } from 'node:url';
import { test } from '@playwright/test';
import { type Plugin, type PreviewServer, preview } from 'vite';

/**
 * Serves the page of a test file (`e2e/nav/index.html` for `nav.spec.ts` or `nav.bench.ts`). Gives its address, once
 * the tests run. All of these pages are built before the first test.
 */
export function servePage(...plugins: Plugin[]): () => string {
  let server: PreviewServer;
  let path: string;

  test.beforeAll(async ({ browserName: _ }, info) => {
    path = `e2e/${basename(info.file).split('.')[0]}/index.html`;
    server = await preview({
      root: fileURLToPath(new URL('..', import.meta.url)),
      configFile: false,
      logLevel: 'error',
      plugins,
      build: { outDir: '.cache/testPages' },
      preview: { host: '127.0.0.1', port: 0 },
    });
  });

  test.afterAll(() => server?.close());

  return () => server.resolvedUrls!.local[0] + path;
}
