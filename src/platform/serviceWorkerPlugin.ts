/*
 * Adds the service worker to a production build and writes the list of the app's files in front of
 * its code. The worker is emitted as a chunk when the build starts; once the bundle is generated,
 * `describe` follows the page's references through it to part what the first start needs from what
 * can come later. The public folder is read from disk, as its files are listed apart from the
 * bundle.
 */
import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { join, relative, sep } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Plugin, Rollup } from 'vite';
import type { AppBuild } from './serviceWorker/worker';

type Bundle = Rollup.OutputBundle;

const workerFile = 'serviceWorker.js';
/** What weighs more is fetched by those who use it, not kept for everybody. */
const mostKeptBytes = 2_000_000;

/** Builds the service worker and tells it which files the app consists of. */
export function serviceWorkerPlugin(): Plugin {
  let publicDir = '';
  return {
    name: 'service-worker',
    apply: 'build',
    // Kept for `generateBundle`, which lists this folder.
    configResolved(config) {
      publicDir = config.publicDir;
    },
    buildStart() {
      const id = fileURLToPath(new URL('serviceWorker/worker.ts', import.meta.url));
      this.emitFile({ type: 'chunk', id, fileName: workerFile });
    },
    generateBundle: {
      order: 'post',
      handler(_options, bundle) {
        const worker = bundle[workerFile];
        const page = bundle['index.html'];
        if (worker?.type !== 'chunk' || page?.type !== 'asset') throw new Error('the app has no page');
        const publicFiles = filesUnder(publicDir);
        const build = describe(bundle, String(page.source), Object.keys(publicFiles));
        // Browsers take a worker for a new one when its bytes differ.
        const version = createHash('sha256')
          .update(page.source)
          .update(JSON.stringify([build, publicFiles]));
        // The digest covers the page and the content hashes of public files, so a replaced icon of
        // the same name still changes the worker's bytes. The declaration goes in front because
        // the worker reads `appBuild` as soon as it is evaluated.
        worker.code = `/* ${version.digest('hex')} */ const appBuild = ${JSON.stringify(build)};\n${worker.code}`;
      },
    },
  };
}

function describe(bundle: Bundle, html: string, publicFiles: string[]): AppBuild {
  // The worker is an entry chunk as well; only the app's own script is also named in the page.
  const entry = Object.values(bundle).find(
    (file) => file.type === 'chunk' && html.includes(file.fileName) && file.isEntry,
  );
  if (!entry) throw new Error('the page has no script');
  const first = new Set<string>();
  // Follows static imports, styles and assets recursively. Dynamic imports aren't followed, so
  // their chunks land in `later`. Marking a name before descending ends cycles, and names outside
  // the bundle are passed over.
  const add = (name: string) => {
    const file = bundle[name];
    if (!file || first.has(name)) return;
    first.add(name);
    if (file.type === 'chunk') {
      const { importedCss = [], importedAssets = [] } = file.viteMetadata ?? {};
      for (const used of [...file.imports, ...importedCss, ...importedAssets]) add(used);
    } else if (name.endsWith('.js')) addNamedIn(String(file.source));
  };
  // Looks for the bare file name, so `assets/a.css` is found by `a.css` under whatever prefix the
  // text uses.
  const addNamedIn = (text: string) => {
    for (const name of Object.keys(bundle)) if (text.includes(name.split('/').at(-1)!)) add(name);
  };
  addNamedIn(html);
  // The size limit applies here only: a large file that the first start needs is still listed in
  // `first`.
  const later = Object.keys(bundle).filter(
    (name) =>
      name !== 'index.html' &&
      name !== workerFile &&
      !first.has(name) &&
      sizeOf(bundle[name]!) < mostKeptBytes,
  );
  const toPath = (name: string) => `/${name}`;
  return {
    entry: toPath(entry.fileName),
    first: [...first, ...publicFiles].map(toPath),
    later: later.map(toPath),
  };
}

function sizeOf(file: Rollup.OutputAsset | Rollup.OutputChunk): number {
  return file.type === 'chunk' ? file.code.length : file.source.length;
}

/** The files that are copied into the build as they are, with the hashes of their contents. */
function filesUnder(folder: string): Record<string, string> {
  const entries = readdirSync(folder, { recursive: true, withFileTypes: true }).filter((entry) =>
    entry.isFile(),
  );
  return Object.fromEntries(
    entries.map(({ parentPath, name }) => {
      const path = join(parentPath, name);
      const hash = createHash('sha256').update(readFileSync(path)).digest('hex');
      // Uses forward slashes on every system, so that the names can serve as URL paths.
      return [relative(folder, path).split(sep).join('/'), hash];
    }),
  );
}
