/*
 * Answers each message a worker receives by running the function it names and posting back the
 * result, or the error's name and message, under the call's `id`.
 */
import type { Answer, Call, WorkerFunctions } from './WorkerClient';

/** The worker's side of `WorkerClient`. */
export function answerCalls(functions: WorkerFunctions): void {
  self.onmessage = async ({ data: { id, name, argument } }: MessageEvent<Call>) => {
    let answer: Answer;
    try {
      answer = { id, result: await functions[name]!(argument) };
    } catch (error) {
      const { name: kind, message } = error instanceof Error ? error : new Error(String(error));
      answer = { id, error: { name: kind, message } };
    }
    self.postMessage(answer);
  };
}
