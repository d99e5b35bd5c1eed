/*
 * Turns the path of an address into a file path and answers requests with the file, whole or in
 * part. `fileUnder` decides whether a path stays within its folder; `sendFile` doesn't check that
 * again and answers with whatever regular file it is given. The size is read once, and the ETag,
 * the range and the length all follow from that reading.
 */
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { extname, join, sep } from 'node:path';
import { Readable } from 'node:stream';
import type { Context } from 'hono';

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.webmanifest': 'application/manifest+json',
  '.wasm': 'application/wasm',
  '.txt': 'text/plain; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.mp3': 'audio/mpeg',
  '.m4a': 'audio/mp4',
  '.aac': 'audio/aac',
  '.ogg': 'audio/ogg',
  '.opus': 'audio/ogg',
  '.flac': 'audio/flac',
  '.wav': 'audio/wav',
  '.weba': 'audio/webm',
  '.mp4': 'video/mp4',
  '.m4v': 'video/mp4',
  '.3gp': 'video/3gpp',
  '.mov': 'video/quicktime',
  '.webm': 'video/webm',
};

export function typeOf(path: string): string {
  return types[extname(path)] ?? 'application/octet-stream';
}

/** The file that the path of an address names; undefined when it lies outside the folder. */
export function fileUnder(folder: string, addressPath: string): string | undefined {
  try {
    const file = join(folder, decodeURIComponent(addressPath));
    // `join` has resolved any `..` by now, also one written as `%2e%2e`, as decoding comes first.
    // The separator keeps out a neighbour such as `static2` beside `static`, so `folder` must come
    // without a trailing one. The search for names with a leading dot starts behind the folder,
    // whose own path may hold some.
    return file.startsWith(folder + sep) && !file.includes(`${sep}.`, folder.length) ? file : undefined;
  } catch {
    return undefined;
  }
}

/** Answers with a file, or with the part of it that the request asks for. Undefined when there is none. */
export async function sendFile(
  c: Context,
  path: string,
  headers: Record<string, string>,
): Promise<Response | undefined> {
  const file = await stat(path).catch(() => undefined);
  if (!file?.isFile()) return undefined;
  const { size } = file;
  const etag = `"${size.toString(36)}-${Math.trunc(file.mtimeMs).toString(36)}"`;
  // The caller's headers come last, so they can replace the type found here.
  const all = { 'Content-Type': typeOf(path), 'Accept-Ranges': 'bytes', ETag: etag, ...headers };
  if (c.req.header('if-none-match') === etag) return c.body(null, 304, all);

  const range = /^bytes=(\d*)-(\d*)$/.exec(c.req.header('range') ?? '');
  const [, from = '', to = ''] = range ?? [];
  // Of 1000 bytes, `200-` gives 200 to 999, `-300` gives 700 to 999, and `0-5000` ends at 999.
  const start = from ? Number(from) : to ? Math.max(0, size - Number(to)) : 0;
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1;
  if (range && start > end) return c.body(null, 416, { ...all, 'Content-Range': `bytes */${size}` });

  const isPart = range !== null && (from !== '' || to !== '');
  // An empty file has an `end` of -1, which `createReadStream` refuses; its length below still
  // comes to 0.
  const body = size === 0 ? '' : (Readable.toWeb(createReadStream(path, { start, end })) as ReadableStream);
  return c.body(body, isPart ? 206 : 200, {
    ...all,
    'Content-Length': String(end - start + 1),
    ...(isPart && { 'Content-Range': `bytes ${start}-${end}/${size}` }),
  });
}
