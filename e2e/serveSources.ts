import { test } from '@playwright/test';
import { createServer, type ViteDevServer } from 'vite';

/** Serves the sources to the tests of a file. Gives the address of one of them, once the tests run. */
export function serveSources(firstPort: number): (path: string) => string {
  let server: ViteDevServer;

  test.beforeAll(async ({ browserName: _ }, info) => {
    server = await createServer({
      cacheDir: info.outputPath('vite'),
      logLevel: 'error',
      server: { port: firstPort + info.parallelIndex, hmr: false, proxy: {} },
    });
    await server.listen();
  });

  test.afterAll(() => server.close());

  return (path) => server.resolvedUrls!.local[0] + path;
}
