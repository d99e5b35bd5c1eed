import type { HttpQueuesHost } from './HttpQueuesHost';
import { Requests } from './Requests';
import { Uploads } from './Uploads';

export type { HttpQueuesHost } from './HttpQueuesHost';
export { type Upload, uploadFiles } from './uploadFiles';

/** What goes over HTTP: files, before the link takes their message, and messages that go by a request. */
export class HttpQueues {
  private readonly uploads: Uploads;
  private readonly requests: Requests;

  constructor(host: HttpQueuesHost) {
    this.uploads = new Uploads(host);
    this.requests = new Requests(host);
  }

  run(): void {
    this.uploads.run();
    void this.requests.run();
  }

  wake(): void {
    this.uploads.wake();
  }

  /** Whether work would be lost by stopping. */
  get isBusy(): boolean {
    return this.uploads.isBusy;
  }

  /** Ends everything at once. */
  stop(): void {
    this.uploads.stop();
    this.requests.stop();
  }
}
