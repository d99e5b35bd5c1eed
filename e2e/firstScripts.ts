import { gzipSync } from 'node:zlib';

/** The scripts that the page itself names. The home shows without any other. */
export async function firstScriptsOf(url: string): Promise<{ paths: string[]; gzipBytes: number }> {
  const html = await (await fetch(url)).text();
  const paths = [...html.matchAll(/(?:src|href)="(\/assets\/[^"]+\.js)"/g)].map(([, path]) => path!);
  const sizes = paths.map(async (path) => gzipSync(await (await fetch(url + path)).arrayBuffer()).length);
  return { paths, gzipBytes: (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0) };
}
