import { prepareZXingModule, purgeZXingModule, type ReaderOptions, readBarcodes } from 'zxing-wasm/reader';
import decoder from 'zxing-wasm/reader/zxing_reader.wasm?url';
import { answerCalls, WorkerMissing } from '@/base';

const overrides = { locateFile: () => decoder };

const options: ReaderOptions = { tryHarder: true, maxNumberOfSymbols: 8 };
/** Most codes are found in a small copy. A code in the corner of a long picture needs the large one. */
const areas = [1.5e6, 16e6];

/** Comes with the first picture, or with a later one when the network has lost it. */
async function loadDecoder(): Promise<void> {
  try {
    await prepareZXingModule({ overrides, fireImmediately: true });
  } catch (error) {
    purgeZXingModule();
    throw new WorkerMissing(error);
  }
}

const functions = {
  async read(picture: Blob | ImageBitmap): Promise<string[]> {
    const bitmap =
      picture instanceof ImageBitmap ? picture : await createImageBitmap(picture).catch(() => undefined);
    if (!bitmap) return [];
    try {
      await loadDecoder();
      let lastScale = 0;
      for (const area of areas) {
        const scale = Math.min(1, Math.sqrt(area / (bitmap.width * bitmap.height)));
        if (scale === lastScale) break;
        lastScale = scale;
        const found = await readBarcodes(pixelsOf(bitmap, scale), options);
        const texts = found.map(({ text }) => text.trim()).filter(Boolean);
        if (texts.length > 0) return texts;
      }
      return [];
    } finally {
      bitmap.close();
    }
  },
};

function pixelsOf(bitmap: ImageBitmap, scale: number): ImageData {
  const width = Math.max(1, Math.round(bitmap.width * scale));
  const height = Math.max(1, Math.round(bitmap.height * scale));
  const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!;
  // What is clear counts as paper.
  context.fillStyle = '#fff';
  context.fillRect(0, 0, width, height);
  context.drawImage(bitmap, 0, 0, width, height);
  return context.getImageData(0, 0, width, height);
}

export type CodeFunctions = typeof functions;

answerCalls(functions);
