import type { JsonMap } from '@/base';
import type { GroupInfo } from '@/service';
import { onSessionEnd, sessionEpoch } from '@/session';

/** What has become of a change: the group with it, or what went wrong. Neither when it was just made. */
interface News {
  group?: GroupInfo;
  error?: unknown;
}

/**
 * The changes to one group's settings. They are sent one after another, so that the last one holds, also when the page
 * has gone on which they were made.
 */
export class SettingChanges {
  /** Those that the service hasn't answered yet. */
  waiting: readonly JsonMap[] = [];
  /** Those that it has made, the first one first. */
  made: readonly JsonMap[] = [];
  private lastTurn = Promise.resolve();
  private readonly listeners = new Set<(news: News) => void>();

  listen(listener: (news: News) => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  /** Never fails; done after the answer. */
  async add(change: JsonMap, send: () => Promise<GroupInfo>): Promise<void> {
    this.waiting = [...this.waiting, change];
    this.tell({});
    const epoch = sessionEpoch();
    this.lastTurn = this.lastTurn.then(async () => {
      if (epoch !== sessionEpoch()) return;
      const news: News = await send().then(
        (group) => ({ group }),
        (error) => ({ error }),
      );
      this.waiting = this.waiting.filter((other) => other !== change);
      if (news.group) this.made = [...this.made, change];
      this.tell(news);
    });
    await this.lastTurn;
  }

  private tell(news: News): void {
    for (const listener of [...this.listeners]) listener(news);
  }
}

const changes = new Map<string, SettingChanges>();
onSessionEnd(() => changes.clear());

export function settingChangesOf(groupId: string): SettingChanges {
  const known = changes.get(groupId) ?? new SettingChanges();
  changes.set(groupId, known);
  return known;
}
