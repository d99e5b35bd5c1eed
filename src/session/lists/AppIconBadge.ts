import { type Clock, debugLog, Timer } from '@/base';
import type { Badge } from '@/platform';

/** What the badge needs of the conversation list, which is empty while nobody is signed in. */
interface BadgeSource {
  readonly unreadBadgeTotal: number;
  subscribe(listener: () => void): () => void;
}

/** Keeps the number on the app's icon equal to the user's unread messages. */
export class AppIconBadge {
  private source: BadgeSource | undefined;
  /** What the icon shows, where that is certain. */
  private shown: number | undefined;
  /** Only the newest write says what the icon shows. */
  private writes = 0;
  private readonly timer: Timer;

  constructor(
    clock: Clock,
    private readonly badge: Badge,
  ) {
    this.timer = new Timer(clock);
  }

  start(source: BadgeSource): void {
    if (this.source) return;
    this.source = source;
    const scheduleSync = () => this.timer.start(80, () => void this.syncNow());
    source.subscribe(scheduleSync);
    scheduleSync();
  }

  get currentCount(): number {
    return Math.max(0, this.source?.unreadBadgeTotal ?? 0);
  }

  async syncNow(force = false): Promise<void> {
    const count = this.currentCount;
    if (force || count !== this.shown) await this.write(count, `apply ${count} failed:`);
  }

  async clear(): Promise<void> {
    this.timer.cancel();
    await this.write(0, 'clear failed:');
  }

  private async write(count: number, failure: string): Promise<void> {
    const write = ++this.writes;
    let shown: number | undefined;
    try {
      await this.badge.show(count);
      shown = count;
    } catch (error) {
      debugLog('[app_icon_badge]', failure, error);
    }
    if (write === this.writes) this.shown = shown;
  }
}
