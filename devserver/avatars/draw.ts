/*
 * Renders each SVG drawing in a headless browser page and writes it as a 240 by 240 WebP file
 * named after its key. The drawings go through one shared page, one after the other.
 */
import { writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { chromium } from '@playwright/test';
// @ts-expect-error A script without types.
import { findChromium } from '../../scripts/browser.mjs';
import { renderPicture } from '../samples/picture';
import { drawFace, faces } from './faces';
import { groupPictures } from './groups';
import { scenes } from './scenes';

/** Draws the pictures of the sample users and groups anew: npx tsx devserver/avatars/draw.ts */
const drawings: Record<string, string> = { ...scenes, ...groupPictures };
// Added last, so a face replaces a scene or group picture with the same key.
for (const [id, face] of Object.entries(faces)) drawings[id] = drawFace(face);

const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage();
for (const [name, drawing] of Object.entries(drawings)) {
  const file = fileURLToPath(new URL(`../static/avatars/${name}.webp`, import.meta.url));
  writeFileSync(file, await renderPicture(page, drawing, [240, 240], 'image/webp', 0.9));
}
await browser.close();
