import { debugLog } from '@/base';

const limit = 30;
const iceCandidate = /"signal_type": ?"ice"/;

/** Call frames on their way out. They are kept while the link is down and never paced. */
export class CallQueue {
  private frames: string[] = [];

  constructor(
    private readonly isUp: () => boolean,
    private readonly write: (text: string) => boolean,
  ) {}

  get length(): number {
    return this.frames.length;
  }

  /** A full queue gives up its oldest network candidate first: a call can do without one of many. */
  add(text: string): void {
    if (this.frames.length >= limit) {
      const candidate = this.frames.findIndex((frame) => iceCandidate.test(frame));
      this.frames.splice(Math.max(0, candidate), 1);
    }
    this.frames.push(text);
  }

  clear(): void {
    this.frames = [];
  }

  run(): void {
    let sent = 0;
    for (let text = this.frames[0]; text !== undefined && this.isUp(); text = this.frames[0]) {
      if (!this.write(text)) break;
      this.frames.shift();
      sent++;
    }
    if (sent > 0) debugLog('[im]', `drained ${sent} call.*`);
  }
}
