// biome-ignore lint/suspicious/noExplicitAny: each function types its own argument
export type WorkerFunctions = Record<string, (argument: any) => unknown>;

export interface Call {
  id: number;
  name: string;
  argument: unknown;
}

export type Answer =
  { id: number; result: unknown } | { id: number; error: { name: string; message: string } };

/** The network has lost a worker's file, or the browser refuses workers. Says so to the user. */
export class WorkerMissing extends Error {
  override name = 'WorkerMissing';

  constructor(cause?: unknown) {
    super('所需组件未能加载，请检查网络，或关闭内容拦截后重试', { cause });
  }
}

/** Calls the functions that a worker offers through `answerCalls`. The worker starts with the first call. */
export class WorkerClient<Functions extends WorkerFunctions> {
  private worker: Worker | undefined;
  private lastId = 0;
  private readonly waiting = new Map<
    number,
    { resolve: (result: never) => void; reject: (error: Error) => void }
  >();

  constructor(private readonly start: () => Worker) {}

  call<Name extends keyof Functions & string>(
    name: Name,
    argument: Parameters<Functions[Name]>[0],
  ): Promise<Awaited<ReturnType<Functions[Name]>>> {
    const id = ++this.lastId;
    return new Promise((resolve, reject) => {
      this.worker ??= this.started();
      const { worker } = this;
      this.waiting.set(id, { resolve, reject });
      worker.postMessage({ id, name, argument } satisfies Call);
    });
  }

  /** Ends the worker and frees what it held. Calls that it hasn't answered fail; the next one starts another. */
  stop(): void {
    this.drop(new Error('the worker was told to stop'));
  }

  private started(): Worker {
    let worker: Worker;
    try {
      worker = this.start();
    } catch (error) {
      throw new WorkerMissing(error);
    }
    worker.onmessage = ({ data }: MessageEvent<Answer>) => {
      const call = this.waiting.get(data.id);
      this.waiting.delete(data.id);
      if ('error' in data)
        call?.reject(Object.assign(new Error(data.error.message), { name: data.error.name }));
      else call?.resolve(data.result as never);
    };
    worker.onerror = ({ message }) => {
      // It didn't load, or it broke: the next call starts another one.
      this.drop(message === undefined ? new WorkerMissing() : new Error(`the worker stopped: ${message}`));
      if (message === undefined) globalThis.dispatchEvent?.(new Event('worker-missing'));
    };
    return worker;
  }

  private drop(reason: Error): void {
    this.worker?.terminate();
    this.worker = undefined;
    const calls = [...this.waiting.values()];
    this.waiting.clear();
    for (const { reject } of calls) reject(reason);
  }
}
