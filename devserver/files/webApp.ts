import { createHash } from 'node:crypto';
import { readFile, stat } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import type { Context, Hono } from 'hono';
import { fileUnder, sendFile, typeOf } from './sendFile';

/**
 * Scripts come from here only; pictures, sounds and framed pages may come from anywhere, as people's links do.
 * Styles are set inline by controls, and SQLite runs as WebAssembly in a worker.
 */
function pageHeaders(inlineScripts: string[]) {
  const hashes = inlineScripts.map(
    (script) => `'sha256-${createHash('sha256').update(script).digest('base64')}'`,
  );
  const policy = [
    "default-src 'self'",
    ["script-src 'self' 'wasm-unsafe-eval'", ...hashes].join(' '),
    "worker-src 'self' blob:",
    "style-src 'self' 'unsafe-inline'",
    "font-src 'self' data:",
    'img-src * blob: data:',
    'media-src * blob: data:',
    "connect-src 'self' https: blob: data:",
    'frame-src https: http: blob:',
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'none'",
    "frame-ancestors 'none'",
  ];
  return {
    'Content-Security-Policy': policy.join('; '),
    'X-Content-Type-Options': 'nosniff',
    'Referrer-Policy': 'same-origin',
  };
}

/**
 * A page of the build's own that runs other people's scripts, such as a map's. It has no origin, so they reach nothing
 * of the app, and may load what they like.
 */
const frameHeaders = {
  'Content-Security-Policy': "sandbox allow-scripts; frame-ancestors 'self'",
  'X-Content-Type-Options': 'nosniff',
};

/** The scripts that the build writes into the page itself. */
async function scriptsIn(path: string): Promise<string[]> {
  if (!path.endsWith('.html')) return [];
  const html = await readFile(path, 'utf8');
  return [...html.matchAll(/<script>([\s\S]*?)<\/script>/g)].map(([, script = '']) => script);
}

const compressed = {
  br: (bytes: Buffer) =>
    promisify(brotliCompress)(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: 6 } }),
  gzip: (bytes: Buffer) => promisify(gzip)(bytes),
};

/** Serves the built app. An address without a file is one of its pages. */
export function addWebApp(app: Hono, folder: string): void {
  const packed = new Map<string, Promise<Buffer>>();

  app.get('*', async (c) => {
    const isPage =
      !extname(c.req.path) || (c.req.path.endsWith('.html') && !c.req.path.startsWith('/assets/'));
    const path = fileUnder(folder, isPage ? 'index.html' : c.req.path);
    const response = path && (await send(c, path));
    if (response) return response;
    return isPage ? c.text('The app is not built yet: run "npm start".', 503) : c.text('Not found', 404);
  });

  async function send(c: Context, path: string): Promise<Response | undefined> {
    const file = await stat(path).catch(() => undefined);
    if (!file?.isFile()) return undefined;
    const isHashed = path.startsWith(join(folder, 'assets'));
    const isFrame = isHashed && path.endsWith('.html');
    const headers = {
      ...(isFrame ? frameHeaders : pageHeaders(await scriptsIn(path))),
      'Cache-Control': isHashed ? 'public, max-age=31536000, immutable' : 'no-cache',
      Vary: 'Accept-Encoding',
    };
    const accepted = c.req.header('accept-encoding') ?? '';
    const encoding = /\bbr\b/.test(accepted) ? 'br' : /\bgzip\b/.test(accepted) ? 'gzip' : undefined;
    const isWorthIt = file.size > 1024 && /text|json|wasm|svg/.test(typeOf(path));
    if (!encoding || !isWorthIt || c.req.header('range')) return sendFile(c, path, headers);

    const key = `${encoding} ${file.mtimeMs} ${path}`;
    const etag = `"${encoding}-${file.size.toString(36)}-${Math.trunc(file.mtimeMs).toString(36)}"`;
    if (c.req.header('if-none-match') === etag) return c.body(null, 304, { ...headers, ETag: etag });
    if (!packed.has(key)) packed.set(key, readFile(path).then(compressed[encoding]));
    return c.body(new Uint8Array(await packed.get(key)!), 200, {
      ...headers,
      ETag: etag,
      'Content-Type': typeOf(path),
      'Content-Encoding': encoding,
    });
  }
}
