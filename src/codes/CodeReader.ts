import { WorkerClient } from '@/base';
import type { CodeFunctions } from './codeWorker';

interface CodeReader {
  /** The texts of the codes in a picture, of any common kind; none for what is no readable picture. */
  read(picture: Blob | ImageBitmap): Promise<string[]>;
}

const worker = new WorkerClient<CodeFunctions>(
  () => new Worker(new URL('./codeWorker.ts', import.meta.url), { type: 'module' }),
);

export const codeReader: CodeReader = {
  read: (picture) => worker.call('read', picture),
};
