import { type Clock, errorText, type JsonMap, PageState, Timer } from '@/base';
import type { ImApiService } from '@/service';
import { type FriendList, type SessionController, sessionEpoch } from '@/session';
import type { MomentStore } from '../MomentStore';
import { authorUid, momentIdOf } from '../model/readMoment';
import type { DiscoverFeedCache } from './DiscoverFeedCache';
import { friendChanges, looksSame, showsAny } from './feedPeople';
import {
  dedupeMoments,
  type FeedList,
  type FeedPage,
  feedPage,
  withFirstPage,
  withOlderPage,
  withoutMoments,
} from './mergeFeed';

interface FeedState extends FeedList {
  isLoadingMore: boolean;
  /** Some answer has come, be it from the device; an empty list then means that there is nothing. */
  isSettled: boolean;
}

interface FeedParts {
  api: Pick<ImApiService, 'momentFeed'>;
  store: MomentStore;
  friends: Pick<FriendList, 'state' | 'subscribe'>;
  session: Pick<SessionController, 'state' | 'subscribe'>;
  cache: Pick<DiscoverFeedCache, 'ensureCurrentUserLoaded' | 'loadFeedSync' | 'saveFeed'>;
  clock: Clock;
  /** Waits a little for what decides how high the moments are, so that they don't grow in front of the reader. */
  measure: (moments: readonly JsonMap[]) => Promise<unknown>;
  toast: (text: string) => void;
}

const keepAfterMs = 300;
/** The finger that met a failure may still be moving. */
const pauseMs = 500;

/** Which moments of the user and their friends the feed shows. A new user has a new one. */
export class DiscoverFeed extends PageState<FeedState> {
  private readonly epoch = sessionEpoch();
  private readonly saving: Timer;
  /** Runs for a moment after an older page has failed. */
  private readonly pause: Timer;
  private refreshing: Promise<void> | undefined;
  private isRefreshWanted = false;
  /** The last refresh brought nothing, so something may be missing. */
  private hasFailed = false;
  /** Below which moment a check is on its way. */
  private checking = '';

  constructor(private readonly parts: FeedParts) {
    const moments = dedupeMoments(parts.cache.loadFeedSync());
    super({ moments, hasMore: true, checkedTo: '', isLoadingMore: false, isSettled: moments.length > 0 });
    this.saving = new Timer(parts.clock);
    this.pause = new Timer(parts.clock);
    parts.store.introduce(moments);
  }

  async start(): Promise<void> {
    await this.parts.cache.ensureCurrentUserLoaded();
    if (!this.isCurrent) return;
    const stored = dedupeMoments(this.parts.cache.loadFeedSync());
    if (this.state.moments.length === 0 && stored.length > 0) {
      this.parts.store.introduce(stored);
      this.update({ moments: stored, isSettled: true });
    }
    await this.refresh();
  }

  /** Follows what is done with moments elsewhere, and whose they are, until the result is called. */
  follow(): () => void {
    const { store } = this.parts;
    let { gone, known, published } = store.state;
    const stops = [
      store.subscribe(() => {
        const now = store.state;
        if (now.known !== known) this.saveSoon();
        if (now.gone !== gone) this.drop((moment) => now.gone.has(momentIdOf(moment)));
        if (now.published !== published) void this.refresh();
        ({ gone, known, published } = now);
      }),
      this.followFriends(),
      this.followUser(),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }

  /** Loads the newest page. Whoever asks while one is on its way gets the next one. */
  refresh(): Promise<void> {
    if (this.refreshing) {
      this.isRefreshWanted = true;
      return this.refreshing;
    }
    this.refreshing = this.refreshUntilDone().finally(() => {
      this.refreshing = undefined;
    });
    return this.refreshing;
  }

  /** For whoever comes back to the feed: there may be more than an empty one, or one that couldn't be refreshed, shows. */
  lookAgain(): void {
    const { moments, isSettled } = this.state;
    if (isSettled && (moments.length === 0 || this.hasFailed)) void this.refresh();
  }

  /** For the reader who is near the end, and moves on. */
  async loadMore(): Promise<void> {
    const { moments, isLoadingMore, hasMore } = this.state;
    if (moments.length === 0 || isLoadingMore || !hasMore || this.pause.isRunning) return;
    this.update({ isLoadingMore: true });
    await this.loadBelow(momentIdOf(moments.at(-1)!));
    this.update({ isLoadingMore: false });
  }

  /** For the reader who comes near the place that the newest answers reach. */
  async checkOn(): Promise<void> {
    const { checkedTo } = this.state;
    if (!checkedTo || this.checking === checkedTo) return;
    this.checking = checkedTo;
    await this.loadBelow(checkedTo);
    if (this.checking === checkedTo) this.checking = '';
  }

  private followFriends(): () => void {
    const { friends } = this.parts;
    let known = friends.state;
    return friends.subscribe(() => {
      const before = known;
      known = friends.state;
      if (!this.isCurrent || known.friends === before.friends || !before.isFriendListKnown) return;
      const { hasNew, gone, changed } = friendChanges(before.friends, known.friends);
      if (gone.size > 0) this.drop((moment) => gone.has(authorUid(moment)));
      if (hasNew || gone.size > 0 || this.shows(changed)) void this.refresh();
    });
  }

  private followUser(): () => void {
    const { session } = this.parts;
    let known = session.state.session;
    return session.subscribe(() => {
      const before = known;
      known = session.state.session;
      if (!this.isCurrent || !before || !known || looksSame(before, known)) return;
      if (this.shows(new Set([known.id]))) void this.refresh();
    });
  }

  private shows(uids: ReadonlySet<number>): boolean {
    if (uids.size === 0) return false;
    const { store } = this.parts;
    return this.state.moments.some((moment) => showsAny(uids, store.find(momentIdOf(moment)) ?? moment));
  }

  /** A failure shows only where there is nothing else to see. */
  private async refreshUntilDone(): Promise<void> {
    do {
      this.isRefreshWanted = false;
      try {
        const page = await this.ask();
        if (!this.isCurrent) return;
        this.hasFailed = false;
        this.update({ ...withFirstPage(this.state, page), isSettled: true });
        this.saveSoon();
      } catch (error) {
        if (!this.isCurrent) return;
        this.hasFailed = true;
        this.update({ isSettled: true });
        if (this.state.moments.length === 0) this.parts.toast(errorText(error));
      }
    } while (this.isRefreshWanted);
  }

  private async loadBelow(cursor: string): Promise<void> {
    try {
      const page = await this.ask(cursor);
      if (!this.isCurrent) return;
      this.update(withOlderPage(this.state, page, cursor));
      this.saveSoon();
    } catch (error) {
      if (this.isCurrent) this.parts.toast(errorText(error));
      this.pause.start(pauseMs, () => {});
    }
  }

  private async ask(cursor?: string): Promise<FeedPage> {
    const { api, store, measure } = this.parts;
    let answer: JsonMap[] = [];
    const moments = await store.ask(async () => {
      answer = dedupeMoments(await (cursor ? api.momentFeed(cursor) : api.momentFeed()));
      return answer;
    });
    await measure(moments);
    // Some may have gone while they were measured.
    const { gone } = store.state;
    return feedPage(
      answer,
      moments.filter((moment) => !gone.has(momentIdOf(moment))),
    );
  }

  private drop(isOut: (moment: JsonMap) => boolean): void {
    if (!this.isCurrent) return;
    this.update(withoutMoments(this.state, isOut));
    this.saveSoon();
  }

  private saveSoon(): void {
    this.saving.start(keepAfterMs, () => {
      const { store, cache } = this.parts;
      if (!this.isCurrent) return;
      void cache.saveFeed(this.state.moments.map((moment) => store.find(momentIdOf(moment)) ?? moment));
    });
  }

  /** Answers that come after the user has gone would land with the next one. */
  private get isCurrent(): boolean {
    return this.epoch === sessionEpoch();
  }
}
