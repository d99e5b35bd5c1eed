import type { Answer, Call, WorkerFunctions } from './WorkerClient';

/** The worker's side of `WorkerClient`. */
export function answerCalls(functions: WorkerFunctions): void {
  self.onmessage = async ({ data: { id, name, argument } }: MessageEvent<Call>) => {
    let answer: Answer;
    let pictures: ImageBitmap[] = [];
    try {
      const result = await functions[name]!(argument);
      answer = { id, result };
      pictures = picturesIn(result);
    } catch (error) {
      const { name: kind, message } = error instanceof Error ? error : new Error(String(error));
      answer = { id, error: { name: kind, message } };
    }
    // Handed over instead of copied: a copy would stay behind until the memory is swept.
    self.postMessage(answer, pictures);
  };
}

function picturesIn(result: unknown): ImageBitmap[] {
  if (result?.constructor !== Object) return [];
  return Object.values(result).filter((value) => value instanceof ImageBitmap);
}
