/*
 * Renders the pictures, a short video, the PDFs and the voice clips and writes them to
 * `static/samples`, replacing files of the same name. One browser page does the work in turn:
 * drawings become JPEGs, one of them is filmed on a canvas, and documents are printed. These steps
 * are awaited one after another because they share that page.
 */
import { writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { chromium } from '@playwright/test';
// @ts-expect-error A script without types.
import { findChromium } from '../../scripts/browser.mjs';
import { documents } from './documents';
import { murmur } from './murmur';
import { renderPicture } from './picture';
import { pictures } from './pictures';

/** Makes the files of the sample chats anew: npx tsx devserver/samples/draw.ts */
const save = (name: string, bytes: Buffer) =>
  writeFileSync(fileURLToPath(new URL(`../static/samples/${name}`, import.meta.url)), bytes);

const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage();

for (const [name, [width, height, drawing]] of Object.entries(pictures)) {
  save(`${name}.jpg`, await renderPicture(page, drawing, [width, height], 'image/jpeg', 0.82));
}

/** A slow flight over the camp. */
const [width, height, drawing] = pictures.camp!;
const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${drawing}</svg>`;
/**
 * Recorded in real time, so it takes about five seconds. The window of 780 by 438 moves from (0,
 * 90) towards (300, 150), where its right edge reaches 300 + 780 = 1080, the width of the drawing.
 * `onstop` has to be awaited, since the last data arrives just before it. The bytes leave the page
 * as base64 because the result must be serialisable.
 */
const clip = await page.evaluate<string>(`(async () => {
  const picture = new Image();
  picture.src = 'data:image/svg+xml,' + ${JSON.stringify(encodeURIComponent(svg))};
  await picture.decode();
  const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 360 });
  const pen = canvas.getContext('2d');
  const recorder = new MediaRecorder(canvas.captureStream(24), { mimeType: 'video/webm;codecs=vp8', videoBitsPerSecond: 500000 });
  const parts = [];
  recorder.ondataavailable = ({ data }) => parts.push(data);
  const stopped = new Promise((resolve) => { recorder.onstop = resolve; });
  recorder.start();
  const start = performance.now();
  while (performance.now() - start < 5000) {
    const way = (performance.now() - start) / 5000;
    pen.drawImage(picture, way * 300, 90 + way * 60, 780, 438, 0, 0, 640, 360);
    await new Promise(requestAnimationFrame);
  }
  recorder.stop();
  await stopped;
  const bytes = new Uint8Array(await new Blob(parts).arrayBuffer());
  return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));
})()`);
save('camp.webm', Buffer.from(clip, 'base64'));

for (const [name, html] of Object.entries(documents)) {
  await page.setContent(html);
  save(
    name,
    await page.pdf({ format: 'A5', margin: { top: '16mm', bottom: '16mm', left: '14mm', right: '14mm' } }),
  );
}
await browser.close();

for (const seconds of [3, 7, 16]) save(`voice-${seconds}.wav`, murmur(seconds));
