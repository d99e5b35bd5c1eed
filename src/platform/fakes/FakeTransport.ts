import { encodeJson } from '@/base';
import { HttpFailure, type HttpReply, type HttpRequest, type HttpTransport } from '../HttpTransport';

/** A reply, a failure, or a function that makes one (a promise holds the reply back). */
export type Answer = HttpReply | HttpFailure | ((request: HttpRequest) => HttpReply | Promise<HttpReply>);

export function jsonReply(body: unknown, status = 200): HttpReply {
  return { status, contentType: 'application/json', text: encodeJson(body) };
}

/** Answers from a script and remembers what was asked. */
export class FakeTransport implements HttpTransport {
  readonly requests: HttpRequest[] = [];
  /** Answers every request that no `next` is left for. */
  otherwise: Answer | undefined;
  private readonly script: Answer[] = [];

  /** Answers the next requests, one each, in order. */
  next(...answers: Answer[]): this {
    this.script.push(...answers);
    return this;
  }

  async send(request: HttpRequest): Promise<HttpReply> {
    this.requests.push(request);
    const answer = this.script.shift() ?? this.otherwise;
    if (!answer) throw new HttpFailure('other', `no answer scripted for ${request.method} ${request.url}`);
    if (answer instanceof HttpFailure) throw answer;
    const reply = typeof answer === 'function' ? answer(request) : answer;
    const { signal } = request;
    if (!signal) return reply;
    return new Promise((resolve, reject) => {
      signal.addEventListener('abort', () => reject(new HttpFailure('other')));
      Promise.resolve(reply).then(resolve, reject);
    });
  }
}
