/*
 * Wires up the discover tab: `createFeed` builds the feed, its cover, the interaction news and the
 * pull gesture, and hands them out with the moment actions. Feed and cover share one cache, which
 * belongs to the module, so it outlives a single call and its memory is cleared when a session
 * ends. A pull runs one `refresh` that reloads cover, news and feed side by side.
 */
import { type JsonMap, systemClock, withTimeLimit } from '@/base';
import { databases, preferences, vibration } from '@/platform';
import { imApi } from '@/service';
import { friendList, onSessionEnd, sessionController } from '@/session';
import { VemoSnack } from '@/ui';
import { pictureSizes } from '../card/pictureSizes';
import { createMomentActions } from '../createMomentActions';
import { moments as store } from '../moments';
import { DiscoverFeed } from './DiscoverFeed';
import { DiscoverFeedCache } from './DiscoverFeedCache';
import { DiscoverPull } from './DiscoverPull';
import { InteractionNews } from './InteractionNews';
import { MomentCover } from './MomentCover';

const measuredFirst = 4;
const measureMs = 300;

/**
 * The uid is passed as a function because this line runs once, while the signed-in user can change
 * later.
 */
const cache = new DiscoverFeedCache(databases, preferences, () => sessionController.myUid);
onSessionEnd(() => cache.clearMemory());

/** All that the discover tab of one user works with. */
export function createFeed() {
  const toast = VemoSnack.show;
  const measure = (moments: readonly JsonMap[]) => {
    // The others are far enough down to be measured by the time somebody gets there.
    void pictureSizes.measureAll(moments.slice(measuredFirst));
    // Of ten moments, 0 to 3 are waited for here, while 4 to 9 are measured on the side.
    const first = pictureSizes.measureAll(moments.slice(0, measuredFirst));
    return withTimeLimit(systemClock, measureMs, first, undefined);
  };
  const feed = new DiscoverFeed({
    api: imApi,
    store,
    friends: friendList,
    session: sessionController,
    cache,
    clock: systemClock,
    measure,
    toast,
  });
  const cover = new MomentCover({ api: imApi, cache, toast });
  const news = new InteractionNews(imApi);
  // Rejects as soon as one of the three fails; the other two still run on.
  const refresh = () => Promise.all([cover.refresh(), news.reload(), feed.refresh()]);
  const pull = new DiscoverPull(systemClock, refresh, () => vibration.vibrate(15));
  return { feed, cover, news, pull, actions: createMomentActions() };
}

export type Feed = ReturnType<typeof createFeed>;
