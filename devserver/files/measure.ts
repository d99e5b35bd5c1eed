import { execFile } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';

export type PictureType = 'png' | 'jpg' | 'gif' | 'webp';

export interface Measures {
  width: number;
  height: number;
  /** Of a video, in seconds. */
  duration: number;
}

const script = fileURLToPath(new URL('printMeasures.mjs', import.meta.url));
const mostAtOnce = 3;
const heapMegabytes = 128;
/** With the wait for its turn. Clients give up on an answer after 20 seconds. */
const limitMs = 10_000;

let running = 0;
const waiting: (() => void)[] = [];

/** Undefined for anything that isn't a picture. */
export function pictureType(head: Buffer): PictureType | undefined {
  const text = head.toString('latin1', 0, 12);
  if (head.length < 30) return undefined;
  if (text.startsWith('\x89PNG\r\n\x1a\n')) return 'png';
  if (/^GIF8[79]a/.test(text)) return 'gif';
  if (text.startsWith('RIFF') && text.endsWith('WEBP')) return 'webp';
  return text.startsWith('\xff\xd8') ? 'jpg' : undefined;
}

/**
 * What a file tells of itself; 0 for what it doesn't, or not in time. A few bytes can ask a reader for any amount of
 * work, so each file is read by a process that is ended when it takes too much time or memory.
 */
export async function measure(type: PictureType | 'video', path: string): Promise<Measures> {
  const unknown = { width: 0, height: 0, duration: 0 };
  const dueMs = performance.now() + limitMs;
  // Those ahead in the queue are due earlier, so the turn comes in time.
  if (running < mostAtOnce) running++;
  else await new Promise<void>((resolve) => waiting.push(resolve));
  try {
    const timeout = Math.floor(dueMs - performance.now());
    if (timeout < 1) return unknown;
    const { stdout } = await promisify(execFile)(
      process.execPath,
      [`--max-old-space-size=${heapMegabytes}`, script, type, path],
      { timeout, killSignal: 'SIGKILL' },
    );
    return { ...unknown, ...JSON.parse(stdout) };
  } catch {
    return unknown;
  } finally {
    const next = waiting.shift();
    if (next) next();
    else running--;
  }
}
