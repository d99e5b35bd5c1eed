import type { Plugin } from 'vite';

/** Starts the database worker from the page's head, before the app's script is loaded. */
export function databaseWorkerPlugin(): Plugin {
  return {
    name: 'database-worker',
    transformIndexHtml: {
      order: 'post',
      handler(_html, { bundle }) {
        const built = Object.keys(bundle ?? {}).find((file) => /databaseWorker-[^/]*\.js$/.test(file));
        const url = built ? `/${built}` : '/src/platform/browser/databaseWorker.ts?worker_file&type=module';
        // A worker that doesn't load leaves no trace; the app then starts its own and hears of the failure.
        const code = `databaseWorker = new Worker(${JSON.stringify(url)}, { type: 'module' });
databaseWorker.onerror = () => { databaseWorker = undefined; };`;
        return [{ tag: 'script', children: code, injectTo: 'head-prepend' }];
      },
    },
  };
}
