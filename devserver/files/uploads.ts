import { randomUUID } from 'node:crypto';
import { mkdirSync, rmSync } from 'node:fs';
import { mkdir, rename, rm, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { HttpBindings } from '@hono/node-server';
import type { Context, Hono } from 'hono';
import { failed, type LocalService } from '../LocalService';
import { dropBody } from '../refuseBody';
import { type JsonMap, Refusal } from '../Service';
import { measure, pictureType } from './measure';
import { receiveFile } from './receiveFile';
import { fileUnder, sendFile, typeOf } from './sendFile';

const megabyte = 1024 * 1024;
const staticDir = fileURLToPath(new URL('../static', import.meta.url));

const limits: Record<string, number> = {
  image: 30 * megabyte,
  voice: 20 * megabyte,
  video: 200 * megabyte,
  file: 200 * megabyte,
};
/** A body that says it is longer isn't even begun. */
const longestBody = 201 * megabyte;
/** The picture of somebody who is still registering. */
const strangersLimit = 5 * megabyte;

/** Whatever people upload is only ever looked at or saved: it can't run as a page of the app's origin. */
const mediaHeaders = {
  'X-Content-Type-Options': 'nosniff',
  'Content-Security-Policy': "default-src 'none'; style-src 'unsafe-inline'; sandbox",
  'Cross-Origin-Resource-Policy': 'cross-origin',
};

export function addUploads(app: Hono, service: LocalService): void {
  // A service that was killed leaves what it was receiving.
  rmSync(unfinishedDir(service), { recursive: true, force: true });
  mkdirSync(unfinishedDir(service));

  app.post('/api/upload/:kind{image|file|voice|video}', async (c) => {
    const name = `POST ${c.req.path}`;
    const answer = await receive(c, service, c.req.param('kind')).then(
      (data) => ({ code: 200, msg: 'ok', data }),
      (error) => failed(name, error),
    );
    await dropBody(c);
    service.logRequest(name, c.req.header('token') ?? '', answer.code, {});
    return c.json(answer);
  });

  app.get('/api/uploads/im/:name{[a-z0-9]+(\\.[a-z0-9]+)?}', async (c) => {
    const path = join(service.dataDir, 'uploads', c.req.param('name'));
    const isMedia = /^(image\/(?!svg)|audio|video)/.test(typeOf(path));
    const file = await sendFile(c, path, {
      ...mediaHeaders,
      // The name is made from the content.
      'Cache-Control': 'public, max-age=31536000, immutable',
      ...(!isMedia && { 'Content-Type': 'application/octet-stream', 'Content-Disposition': 'attachment' }),
    });
    return file ?? c.text('文件不存在', 404);
  });

  app.get('/api/static/*', async (c) => {
    const path = fileUnder(staticDir, c.req.path.slice('/api/static/'.length));
    const headers = { ...mediaHeaders, 'Cache-Control': 'public, max-age=86400' };
    const file = path ? await sendFile(c, path, headers) : undefined;
    return file ?? c.text('文件不存在', 404);
  });
}

async function receive(c: Context, service: LocalService, kind: string): Promise<JsonMap> {
  if (Number(c.req.header('content-length')) > longestBody) throw new Refusal('文件过大', 413);
  const token = c.req.header('token') ?? '';
  const isStranger = !token && kind === 'image';
  const caller = service.callerOf(token);
  if (typeof caller === 'string' && !isStranger) throw new Refusal(caller, 332);

  const { incoming } = c.env as HttpBindings;
  const unfinished = join(unfinishedDir(service), randomUUID());
  try {
    const file = isStranger
      ? await receiveFile(incoming, unfinished, strangersLimit, '图片不能超过 5MB')
      : await receiveFile(incoming, unfinished, limits[kind]!, '文件过大');
    const type = pictureType(file.head);
    if (kind === 'image' && !type) throw new Refusal('仅支持 JPG、PNG、GIF、WebP 图片');
    const ext = type ?? /\.([a-z0-9]{1,8})$/.exec(file.name.toLowerCase())?.[1] ?? '';
    const name = file.sha256.slice(0, 40) + (ext && `.${ext}`);
    const measuredAs = kind === 'video' ? kind : type;
    const { width, height, duration } = (measuredAs && (await measure(measuredAs, unfinished))) ?? {};
    await store(unfinished, join(service.dataDir, 'uploads', name));
    return {
      path: `uploads/im/${name}`,
      url: `/api/uploads/im/${name}`,
      name,
      ext,
      size: file.size,
      width,
      height,
      // Nobody draws covers here: whoever sends a video sends its picture too.
      ...(kind === 'video' && { duration, thumb: '' }),
    };
  } finally {
    await rm(unfinished, { force: true });
  }
}

const unfinishedDir = ({ dataDir }: LocalService) => join(dataDir, 'unfinished');

/** A file appears whole or not at all, and one that is there stays as it is for those who are reading it. */
async function store(unfinished: string, path: string): Promise<void> {
  if (await stat(path).catch(() => undefined)) return;
  await mkdir(dirname(path), { recursive: true });
  await rename(unfinished, path);
}
