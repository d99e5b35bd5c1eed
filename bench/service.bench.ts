import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import { WebSocket } from 'ws';
import { claimingJpeg, claimingMp4, formOf, formType } from '../devserver/files/testing';
import { expect, type LocalService, test } from '../e2e/app';
import { check, report } from './measure';

const megabyte = 1024 * 1024;

/** The longest that somebody else waits for an answer. They ask from a thread of their own, which `work` can't hold up. */
async function longestWaitDuring(service: LocalService, token: string, work: () => Promise<unknown>) {
  const other = new Worker(
    `const { parentPort, workerData: { url, token } } = require('node:worker_threads');
    const ask = () => fetch(url, { headers: { token } }).then((reply) => reply.text());
    let isOver = false;
    parentPort.once('message', () => (isOver = true));
    ask().then(async () => {
      parentPort.postMessage('ready');
      let longestMs = 0;
      while (!isOver) {
        const askedAt = performance.now();
        await ask();
        longestMs = Math.max(longestMs, performance.now() - askedAt);
      }
      parentPort.postMessage(longestMs);
    });`,
    { eval: true, workerData: { url: `${service.url}/api/user/info`, token } },
  );
  await once(other, 'message');
  await work();
  other.postMessage('over');
  const [longestMs] = await once(other, 'message');
  await other.terminate();
  return longestMs as number;
}

test('the service while somebody sends what is large or strange', async ({ service }) => {
  const [token, othersToken] = [await service.tokenOf('demo1'), await service.tokenOf('demo2')];
  const upload = async (kind: string, token: string, body: Buffer | string, type = formType) => {
    const headers = { token, 'content-type': type };
    const options = { method: 'POST', headers, body: body as BodyInit };
    const reply = await fetch(`${service.url}/api/upload/${kind}`, options);
    return ((await reply.json()) as { code: number }).code;
  };
  const refuseFrame = async (members: string) => {
    const socket = new WebSocket(`${service.url.replace('http', 'ws')}/ws?token=${token}`);
    await once(socket, 'open');
    socket.send(`{"type":"chat.send","data":{${members}}}`);
    await new Promise((resolve) => socket.on('message', (frame) => /failed/.test(`${frame}`) && resolve(0)));
    socket.close();
  };

  const memoryMb = () => Number(execFileSync('ps', ['-o', 'rss=', '-p', String(service.pid)])) / 1024;
  const large = formOf(Buffer.alloc(190 * megabyte, 'words'));
  const beforeMb = memoryMb();
  let mostMb = beforeMb;
  const watching = setInterval(() => (mostMb = Math.max(mostMb, memoryMb())), 50);
  expect(await upload('file', token, large)).toBe(200);
  clearInterval(watching);
  report('memory that a file of 190 MB adds to the service', mostMb - beforeMb, 100, 'MB');

  const dashes = (count: number) =>
    upload('image', '', '-'.repeat(5_000_000), `multipart/form-data; boundary=${'-'.repeat(count)}`);
  const emptyPart = '--b\r\nContent-Disposition: form-data; name="a"\r\n\r\n\r\n';
  const requests: Record<string, () => Promise<unknown>> = {
    'a file of 190 MB': () => upload('file', token, large),
    'dashes under a long boundary': () => dashes(8001).then(() => dashes(70)),
    '85,000 empty parts': () => upload('image', '', `${emptyPart.repeat(85_000)}--b--`),
    'a form of millions of keys': () =>
      upload('image', '', 'a&'.repeat(2_500_000), 'application/x-www-form-urlencoded'),
    'a JPEG that claims Exif entries': () => upload('image', '', formOf(claimingJpeg(1_000_000))),
    'an MP4 that claims samples': () => upload('video', token, formOf(claimingMp4())),
    'a map of 1 by 999': () =>
      fetch(`${service.url}/api/maps/ws/staticmap/v2/?center=30,120&size=01*999&key=a`),
    'a frame of 8 MB of ids': () =>
      refuseFrame(Array.from({ length: 450_000 }, (_, key) => `"k${key}_id":"1"`).join()),
    'a frame of 8 MB of lists': () => refuseFrame('[]'.repeat(4_000_000)),
  };
  for (const [what, request] of Object.entries(requests))
    await check({ [`others wait during ${what}`]: 250 }, () =>
      longestWaitDuring(service, othersToken, request),
    );
});
