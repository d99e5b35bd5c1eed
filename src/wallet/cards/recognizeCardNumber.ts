import language from '@tesseract.js-data/eng/4.0.0_best_int/eng.traineddata.gz?url';
import { createWorker, OEM, type Worker } from 'tesseract.js';
import workerPath from 'tesseract.js/dist/worker.min.js?url';
import plainCore from 'tesseract.js-core/tesseract-core-lstm.wasm.js?url';
import fastCore from 'tesseract.js-core/tesseract-core-simd-lstm.wasm.js?url';
import { BankCardOcr } from './BankCardOcr';

/** The smallest module with an instruction for several numbers at once. */
const simdProbe = Uint8Array.of(
  ...[0, 97, 115, 109, 1, 0, 0, 0, 1, 5, 1, 96, 0, 1, 123, 3, 2, 1, 0],
  ...[10, 10, 1, 8, 0, 65, 0, 253, 15, 253, 98, 11],
);

/** Reads the number of the card on a photo. The photo stays on the device. */
export async function recognizeCardNumber(photo: Blob): Promise<string | undefined> {
  const worker = await startWorker();
  try {
    const { data } = await worker.recognize(photo, {}, { text: true, blocks: true });
    const blocks = (data.blocks ?? []).map(({ text, paragraphs }) => ({
      text,
      lines: paragraphs.flatMap(({ lines }) => lines),
    }));
    return BankCardOcr.pickBestCardNumber({ text: data.text, blocks });
  } finally {
    await worker.terminate();
  }
}

function startWorker(): Promise<Worker> {
  const address = (path: string) => new URL(path, location.href).href;
  return new Promise((resolve, reject) => {
    createWorker('eng', OEM.LSTM_ONLY, {
      workerPath: address(workerPath),
      corePath: address(WebAssembly.validate(simdProbe) ? fastCore : plainCore),
      workerBlobURL: false,
      // The library appends a file name of its own, which a fragment keeps out of the request.
      langPath: `${address(language)}#`,
      cacheMethod: 'none',
      // A start that fails is told here only.
      errorHandler: reject,
    }).then(resolve, reject);
  });
}
