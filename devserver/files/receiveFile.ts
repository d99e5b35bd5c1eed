import { createHash } from 'node:crypto';
import { createWriteStream } from 'node:fs';
import type { IncomingMessage } from 'node:http';
import type { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { setImmediate as letOthersRun } from 'node:timers/promises';
import { Busboy } from '@fastify/busboy';
import { Refusal } from '../Service';

export interface ReceivedFile {
  /** As its sender calls it. */
  name: string;
  size: number;
  sha256: string;
  /** Its first bytes. */
  head: Buffer;
}

/** Clients send the file and one short field. */
const formLimits = { parts: 8, fieldSize: 1024, headerPairs: 8, headerSize: 4096 };
/** Of a form beside its file, with room for what the parser hasn't passed on yet. */
const mostOtherBytes = 1024 * 1024;
/** The standard allows a boundary 70 signs. The search for a longer one is slow. */
const formType = /^multipart\/form-data;.*\bboundary="?([^";]{1,70})(?:"|;|$)/i;
const headBytes = 32;

/**
 * Streams the part "file" of a form to `path`, or refuses the form. Either way the file is closed afterwards, and the
 * caller removes it. Of a refused form the rest is left unread.
 */
export async function receiveFile(
  request: IncomingMessage,
  path: string,
  mostBytes: number,
  tooLarge: string,
): Promise<ReceivedFile> {
  const boundary = formType.exec(request.headers['content-type'] ?? '')?.[1];
  if (!boundary) throw new Refusal('请求格式错误');
  const parser = new Busboy({
    headers: { 'content-type': `multipart/form-data; boundary="${boundary}"` },
    limits: { ...formLimits, fileSize: mostBytes },
  });
  // Only the first reason counts.
  const end = new AbortController();
  const refuse = (message = '请求格式错误', code = 400) => end.abort(new Refusal(message, code));
  let saving: Promise<ReceivedFile | undefined> | undefined;
  let [bodyBytes, fileBytes] = [0, () => 0];
  let isParsed = false;
  /** Ends the wait for the parser, which calls nobody back once it has finished or failed. */
  let goOn = () => {};

  end.signal.addEventListener('abort', () => goOn());
  parser.on('error', () => refuse());
  parser.on('partsLimit', () => refuse());
  parser.on('finish', () => {
    isParsed = true;
    goOn();
  });
  parser.on('file', (field, content, name = '') => {
    content.on('error', () => refuse());
    if (field !== 'file' || saving || end.signal.aborted) return void content.resume();
    content.on('limit', () => refuse(tooLarge, 413));
    fileBytes = () => content.bytesRead ?? 0;
    saving = save(content, name, path, end.signal).catch((error) => void end.abort(error));
  });
  const feed = (write: () => void) =>
    new Promise<void>((resolve) => {
      goOn = resolve;
      if (isParsed || end.signal.aborted) resolve();
      else write();
    }).catch(() => refuse());

  try {
    for await (const chunk of request.iterator({ destroyOnReturn: false })) {
      await feed(() => parser.write(chunk, () => goOn()));
      bodyBytes += chunk.length;
      if (bodyBytes - fileBytes() > mostOtherBytes) refuse();
      if (end.signal.aborted) break;
      await letOthersRun();
    }
    await feed(() => parser.end());
  } catch {
    refuse('上传中断，请重试');
  }
  const file = await saving;
  end.signal.throwIfAborted();
  if (!file) throw new Refusal('请选择文件');
  if (file.size === 0) throw new Refusal('文件为空，无法发送');
  return file;
}

async function save(
  content: Readable,
  name: string,
  path: string,
  signal: AbortSignal,
): Promise<ReceivedFile> {
  const hash = createHash('sha256');
  let head = Buffer.alloc(0);
  let size = 0;
  const output = createWriteStream(path);
  const closed = new Promise<void>((resolve) => output.once('close', resolve));
  const written = pipeline(content, output, { signal });
  content.on('data', (chunk: Buffer) => {
    hash.update(chunk);
    size += chunk.length;
    if (head.length < headBytes) head = Buffer.concat([head, chunk], Math.min(size, headBytes));
  });
  await written.finally(() => closed);
  return { name, size, sha256: hash.digest('hex'), head };
}
