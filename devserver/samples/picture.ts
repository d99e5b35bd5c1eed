/*
 * Turns the inside of an SVG into JPEG or WebP bytes by letting a browser page draw it on a
 * canvas. The script is built as text and the drawing is percent-encoded, so quotes and `#` in it
 * break neither the script nor the data URL.
 */
import type { Page } from '@playwright/test';

/** What a browser makes of an SVG drawing, as the bytes of a picture file. */
export async function renderPicture(
  page: Page,
  drawing: string,
  [width, height]: [width: number, height: number],
  type: 'image/webp' | 'image/jpeg',
  quality: number,
): Promise<Buffer> {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${drawing}</svg>`;
  const encoded = await page.evaluate<string>(`(async () => {
    const picture = new Image();
    picture.src = 'data:image/svg+xml,' + ${JSON.stringify(encodeURIComponent(svg))};
    await picture.decode();
    const canvas = Object.assign(document.createElement('canvas'), { width: ${width}, height: ${height} });
    canvas.getContext('2d').drawImage(picture, 0, 0);
    return canvas.toDataURL('${type}', ${quality}).split(',')[1];
  })()`);
  return Buffer.from(encoded, 'base64');
}
