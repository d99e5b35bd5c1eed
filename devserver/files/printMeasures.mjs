// Runs as a process of its own for each file: see measure.ts. It is plain JavaScript, which starts several times faster.
import { createReadStream } from 'node:fs';
import { pictureSize } from './pictureSize.mjs';

const [type, path] = process.argv.slice(2);
/** Far more than cameras put before a JPEG's size. */
const headerBytes = 8 * 1024 * 1024;

const measures =
  type === 'video'
    ? await (await import('./readVideo.mjs')).readVideo(path)
    : pictureSize(type, Buffer.concat(await createReadStream(path, { end: headerBytes }).toArray()));
process.stdout.write(JSON.stringify(measures));
