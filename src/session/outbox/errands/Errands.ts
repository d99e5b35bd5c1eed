import type { Desk } from './Desk';
import { Requests } from './Requests';
import { Uploads } from './Uploads';

export type { Desk } from './Desk';
export { type Upload, uploadFiles } from './uploadFiles';

/** What has to be done for messages before the link takes them, or in its place. */
export class Errands {
  private readonly uploads: Uploads;
  private readonly requests: Requests;

  constructor(desk: Desk) {
    this.uploads = new Uploads(desk);
    this.requests = new Requests(desk);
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
