import { errorText, isDeepEqual, type JsonMap, PageState } from '@/base';
import type { ImApiService } from '@/service';
import { sessionEpoch } from '@/session';
import type { MomentPlace } from '../MomentActions';
import { momentIdOf } from '../model/readMoment';
import type { DiscoverFeedCache } from './DiscoverFeedCache';
import {
  cursorOf,
  dedupeMoments,
  type FeedList,
  withFirstPage,
  withOlderPage,
  withoutMoment,
} from './mergeFeed';

interface FeedState extends FeedList {
  isLoadingMore: boolean;
  /** Some answer has come, be it from the device; an empty list then means that there is nothing. */
  isSettled: boolean;
}

interface FeedParts {
  api: Pick<ImApiService, 'momentFeed' | 'momentDetail'>;
  cache: Pick<DiscoverFeedCache, 'ensureCurrentUserLoaded' | 'loadFeedSync' | 'saveFeed'>;
  /** Waits a little for what decides how high the moments are, so that they don't grow in front of the reader. */
  measure: (moments: readonly JsonMap[]) => Promise<unknown>;
  toast: (text: string) => void;
}

/** The moments of the user and their friends. A new user has a new one. */
export class DiscoverFeed extends PageState<FeedState> implements MomentPlace {
  private readonly epoch = sessionEpoch();

  constructor(private readonly parts: FeedParts) {
    const moments = dedupeMoments(parts.cache.loadFeedSync());
    super({ moments, hasMore: true, gapAfter: '', isLoadingMore: false, isSettled: moments.length > 0 });
  }

  async start(): Promise<void> {
    await this.parts.cache.ensureCurrentUserLoaded();
    if (!this.isCurrent) return;
    const stored = dedupeMoments(this.parts.cache.loadFeedSync());
    if (this.state.moments.length === 0 && stored.length > 0) {
      this.update({ moments: stored, isSettled: true });
    }
    await this.refresh();
  }

  /** Loads the newest page. A failure shows only where there is nothing else to see. */
  async refresh(): Promise<void> {
    try {
      const page = dedupeMoments(await this.parts.api.momentFeed());
      await this.parts.measure(page);
      if (!this.isCurrent) return;
      this.update({ ...withFirstPage(this.state, page.map(this.reuse)), isSettled: true });
      this.save();
    } catch (error) {
      if (!this.isCurrent) return;
      this.update({ isSettled: true });
      if (this.state.moments.length === 0) this.parts.toast(errorText(error));
    }
  }

  /** For whoever comes back to an empty feed: a new friend may have filled it. */
  lookAgain(): void {
    const { moments, isSettled } = this.state;
    if (isSettled && moments.length === 0) void this.refresh();
  }

  async loadMore(): Promise<void> {
    const { moments, isLoadingMore, hasMore, gapAfter } = this.state;
    if (moments.length === 0 || isLoadingMore || !(hasMore || gapAfter)) return;
    this.update({ isLoadingMore: true });
    const cursor = cursorOf(this.state);
    try {
      const page = dedupeMoments(await this.parts.api.momentFeed(cursor));
      await this.parts.measure(page);
      if (!this.isCurrent) return;
      this.update(withOlderPage(this.state, page, cursor));
      this.save();
    } catch (error) {
      if (this.isCurrent) this.parts.toast(errorText(error));
    } finally {
      this.update({ isLoadingMore: false });
    }
  }

  /** Loads one moment of the list anew. */
  async refreshMoment(id: string): Promise<void> {
    if (!this.find(id)) return;
    try {
      const moment = await this.parts.api.momentDetail(id);
      this.change(id, () => moment);
      this.save();
    } catch {
      // It stays as it was.
    }
  }

  find(id: string): JsonMap | undefined {
    return this.state.moments.find((moment) => momentIdOf(moment) === id);
  }

  change(id: string, edit: (moment: JsonMap) => JsonMap): void {
    if (!this.isCurrent || !this.find(id)) return;
    this.update({
      moments: this.state.moments.map((moment) => (momentIdOf(moment) === id ? edit(moment) : moment)),
    });
  }

  remove(id: string): void {
    if (!this.isCurrent) return;
    this.update(withoutMoment(this.state, id));
    this.save();
  }

  save(): void {
    if (this.isCurrent) void this.parts.cache.saveFeed(this.state.moments);
  }

  /** What hasn't changed stays the same object, and isn't painted anew. */
  private readonly reuse = (moment: JsonMap): JsonMap => {
    const known = this.find(momentIdOf(moment));
    return known && isDeepEqual(known, moment) ? known : moment;
  };

  /** Answers that come after the user has gone would land with the next one. */
  private get isCurrent(): boolean {
    return this.epoch === sessionEpoch();
  }
}
