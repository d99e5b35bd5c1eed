import { type Clock, debugLog, Timer } from '@/base';
import type { Packet } from './ImLink';

const limit = 50;
const gapMs = 50;
const windowMs = 1000;
const perWindow = 5;
const pollMs = 220;

export interface ChatFrame {
  text: string;
  /** What the app is told when the frame had to make room, so that nothing looks sent that isn't. */
  ifLost?: Packet;
}

/**
 * Chat frames on their way out, at a pace that the service accepts. Messages are taken one by one from where they wait;
 * recalls and receipts wait here.
 */
export class ChatQueue {
  private frames: ChatFrame[] = [];
  private sentAtMs: number[] = [];
  private sentInRun = 0;
  private readonly timer: Timer;

  /** `write` answers false when the frame was not taken, and then sees to the link itself. */
  constructor(
    private readonly clock: Clock,
    private readonly isUp: () => boolean,
    private readonly write: (text: string) => boolean,
    private readonly takeMessage: () => string | undefined,
  ) {
    this.timer = new Timer(clock);
  }

  get length(): number {
    return this.frames.length;
  }

  /** One that waits already isn't kept twice. Gives back the oldest frame when it had to make room. */
  add(frame: ChatFrame): ChatFrame | undefined {
    if (this.frames.some(({ text }) => text === frame.text)) return undefined;
    const dropped = this.frames.length >= limit ? this.frames.shift() : undefined;
    this.frames.push(frame);
    return dropped;
  }

  clear(): void {
    this.frames = [];
    this.sentAtMs = [];
  }

  /** Starts sending, unless that is under way. */
  run(): void {
    if (!this.timer.isRunning) this.step();
  }

  private readonly step = (): void => {
    const nowMs = this.clock.now();
    // The distance, so that a clock set back doesn't hold the messages.
    this.sentAtMs = this.sentAtMs.filter((sentMs) => Math.abs(nowMs - sentMs) < windowMs);
    if (this.isUp() && this.sentAtMs.length >= perWindow) {
      this.timer.start(pollMs, this.step);
    } else if (this.isUp() && this.sendNext()) {
      this.sentAtMs.push(nowMs);
      this.sentInRun++;
      this.timer.start(gapMs, this.step);
    } else {
      if (this.sentInRun > 0) debugLog('[im]', `drained ${this.sentInRun} chat frames`);
      this.sentInRun = 0;
    }
  };

  private sendNext(): boolean {
    const message = this.takeMessage();
    if (message !== undefined) return this.write(message);
    const frame = this.frames[0];
    if (!frame || !this.write(frame.text)) return false;
    this.frames.shift();
    return true;
  }
}
