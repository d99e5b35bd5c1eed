import { createHash, randomUUID } from 'node:crypto';
import { mkdir, rename, stat, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Context, Hono } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import type { Answer, LocalService } from '../LocalService';
import { dropBody, refuseBody } from '../refuseBody';
import { readPicture } from './pictureSize';
import { readVideo } from './readVideo';
import { fileUnder, sendFile, typeOf } from './sendFile';

const megabyte = 1024 * 1024;
const staticDir = fileURLToPath(new URL('../static', import.meta.url));

const limits: Record<string, number> = {
  image: 30 * megabyte,
  voice: 20 * megabyte,
  video: 200 * megabyte,
  file: 200 * megabyte,
};
/** The picture of somebody who is still registering. */
const strangersLimit = 5 * megabyte;

/** Whatever people upload is only ever looked at or saved: it can't run as a page of the app's origin. */
const mediaHeaders = {
  'X-Content-Type-Options': 'nosniff',
  'Content-Security-Policy': "default-src 'none'; style-src 'unsafe-inline'; sandbox",
  'Cross-Origin-Resource-Policy': 'cross-origin',
};

export function addUploads(app: Hono, service: LocalService): void {
  app.post(
    '/api/upload/:kind{image|file|voice|video}',
    bodyLimit({ maxSize: 201 * megabyte, onError: refuseBody('文件过大') }),
    async (c) => {
      const answer = await receive(c, service, c.req.param('kind'));
      await dropBody(c);
      service.logRequest(`POST ${c.req.path}`, c.req.header('token') ?? '', answer.code, {});
      return c.json(answer);
    },
  );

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

async function receive(c: Context, service: LocalService, kind: string): Promise<Answer> {
  const token = c.req.header('token') ?? '';
  const isStranger = !token && kind === 'image';
  const caller = service.callerOf(token);
  if (typeof caller === 'string' && !isStranger) return { code: 332, msg: caller };
  if (
    isStranger &&
    Number(c.req.header('content-length') ?? Number.POSITIVE_INFINITY) > strangersLimit + 4096
  ) {
    return { code: 413, msg: '图片不能超过 5MB' };
  }

  const form = await c.req.parseBody().catch(() => undefined);
  const file = form?.file;
  if (!(file instanceof File) || file.size === 0) return { code: 400, msg: '请选择文件' };
  if (file.size > limits[kind]!) return { code: 413, msg: '文件过大' };

  const bytes = Buffer.from(await file.arrayBuffer());
  const picture = readPicture(bytes);
  if (kind === 'image' && !picture) {
    return { code: 400, msg: '仅支持 JPG、PNG、GIF、WebP 图片' };
  }
  const ext = picture?.type ?? /\.([a-z0-9]{1,8})$/.exec(file.name.toLowerCase())?.[1] ?? '';
  const name = createHash('sha256').update(bytes).digest('hex').slice(0, 40) + (ext && `.${ext}`);
  await store(join(service.dataDir, 'uploads', name), bytes);
  return {
    code: 200,
    msg: 'ok',
    data: {
      path: `uploads/im/${name}`,
      url: `/api/uploads/im/${name}`,
      name,
      ext,
      size: bytes.length,
      ...(picture && { width: picture.width, height: picture.height }),
      // Nobody draws covers here: whoever sends a video sends its picture too.
      ...(kind === 'video' && { ...(await readVideo(file)), thumb: '' }),
    },
  };
}

/** A file appears whole or not at all, and one that is there stays as it is for those who are reading it. */
async function store(path: string, bytes: Buffer): Promise<void> {
  if (await stat(path).catch(() => undefined)) return;
  const unfinished = `${path}.${randomUUID()}.part`;
  await mkdir(dirname(path), { recursive: true });
  await writeFile(unfinished, bytes);
  await rename(unfinished, path);
}
