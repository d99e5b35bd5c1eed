import { writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { chromium } from '@playwright/test';
// @ts-expect-error A script without types.
import { findChromium } from '../../scripts/browser.mjs';
import { drawFace, faces } from './faces';
import { scenes } from './scenes';

/** Draws the sample users' pictures anew: npx tsx devserver/avatars/draw.ts */
const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage();
for (let id = 1; id <= 12; id++) {
  const drawing = scenes[id] ?? drawFace(faces[id]!);
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="240" height="240">${drawing}</svg>`;
  const webp = await page.evaluate<string>(`(async () => {
    const picture = new Image();
    picture.src = 'data:image/svg+xml,' + ${JSON.stringify(encodeURIComponent(svg))};
    await picture.decode();
    const canvas = Object.assign(document.createElement('canvas'), { width: 240, height: 240 });
    canvas.getContext('2d').drawImage(picture, 0, 0);
    return canvas.toDataURL('image/webp', 0.9).split(',')[1];
  })()`);
  const file = fileURLToPath(new URL(`../static/avatars/${id}.webp`, import.meta.url));
  writeFileSync(file, Buffer.from(webp, 'base64'));
}
await browser.close();
