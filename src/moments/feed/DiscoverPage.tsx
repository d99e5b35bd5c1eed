import { type ComponentProps, type RefObject, useEffect, useRef, useState } from 'react';
import { type JsonMap, useStore } from '@/base';
import { nav } from '@/nav';
import { viewport } from '@/platform';
import { featureFlags, imClient, sessionController, sessionSlots } from '@/session';
import { attachPull, Button, CameraIcon, ImageIcon, VemoEmpty, VemoSnack } from '@/ui';
import { MomentCard } from '../card/MomentCard';
import { momentIdOf } from '../model/readMoment';
import { useMoment } from '../moments';
import { untilInteractionsAreRead } from '../notices/readInteractions';
import { useReadingPlace } from '../useReadingPlace';
import { attachCoverSnap } from './attachCoverSnap';
import { changeCover } from './changeCover';
import { coverHeight, discoverCoverCollapseRange } from './coverMotion';
import { DiscoverMomentsCoverOverlay } from './DiscoverMomentsCoverOverlay';
import css from './DiscoverPage.module.css';
import { DiscoverPullIcon } from './DiscoverPullIcon';
import { FeedEnd, FeedRow } from './FeedRow';
import { createFeed, type Feed } from './feedParts';
import { UnreadTipBar } from './UnreadTipBar';

const builtAtOnce = 4;

/** The tab with the moments of the user's friends. */
export default function DiscoverPage({ isCurrent }: { isCurrent: boolean }) {
  const uid = useStore(sessionController, ({ session }) => session?.id ?? 0);
  // Another user starts anew, with nothing of the last one.
  return <MomentsFeed key={uid} isCurrent={isCurrent} />;
}

function MomentsFeed({ isCurrent }: { isCurrent: boolean }) {
  const [parts] = useState(createFeed);
  const { feed, cover, news, pull } = parts;
  const scroller = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  // A keyboard makes the page lower, but not the screen.
  const bodyHeight = useStore(viewport, ({ height, keyboardHeight }) => coverHeight(height + keyboardHeight));
  const range = discoverCoverCollapseRange(bodyHeight);
  const { url, isBusy } = useStore(cover, (state) => state);
  const unread = useStore(news, (state) => state);
  const hasMoments = useStore(feed, ({ moments }) => moments.length > 0);

  useEffect(() => {
    void feed.start();
    void cover.start();
    const stops = [feed.follow(), imClient.onPacket(news.onPacket)];
    return () => {
      for (const stop of stops) stop();
    };
  }, [feed, cover, news]);
  useEffect(() => {
    if (!isCurrent) return;
    void news.reload();
    feed.lookAgain();
  }, [isCurrent, news, feed]);
  useEffect(() => attachPull(scroller.current!, pull), [pull]);
  useEffect(() => attachCoverSnap(scroller.current!, range), [range]);
  useEffect(
    () =>
      pull.subscribe(() => {
        const { pull: pulled, settleMs } = pull.state;
        const { style } = content.current!;
        style.transition = settleMs ? `transform ${settleMs}ms cubic-bezier(0.215, 0.61, 0.355, 1)` : '';
        style.transform = pulled > 0 ? `translateY(${pulled}px)` : '';
      }),
    [pull],
  );

  const openInteractions = async () => {
    await nav.open('moment-interactions');
    news.clear();
    await untilInteractionsAreRead();
    await news.reload();
  };
  const publish = () => void goPublish();
  return (
    <div className={css.page}>
      <div ref={scroller} className={css.scroller} data-testid="moments">
        <DiscoverMomentsCoverOverlay
          pull={pull}
          bodyHeight={bodyHeight}
          range={range}
          url={url}
          isBusy={isBusy}
          unreadCount={unread.count}
          onCover={() => void changeCover(cover)}
          onCamera={publish}
          onAvatar={() => void nav.open('own-profile')}
          onMessages={() => void openInteractions()}
        />
        <div ref={content}>
          <div style={{ height: `calc(var(--vemo-inset-top) + ${bodyHeight}px)` }} />
          <div className={css.top} />
          <div className={`${css.tip} ${unread.count > 0 ? css.open : ''}`}>
            <div>
              {unread.count > 0 && <UnreadTipBar {...unread} onTap={() => void openInteractions()} />}
            </div>
          </div>
          {hasMoments ? (
            <FeedList parts={parts} scroller={scroller} coverPx={range} />
          ) : (
            <NoMoments feed={feed} publish={publish} />
          )}
        </div>
      </div>
      <DiscoverPullIcon source={pull} />
    </div>
  );
}

interface FeedListProps {
  parts: Feed;
  scroller: RefObject<HTMLDivElement | null>;
  /** So far the list scrolls until the cover is gone. */
  coverPx: number;
}

function FeedList({ parts, scroller, coverPx }: FeedListProps) {
  const { feed, actions } = parts;
  const { moments, checkedTo, hasMore, isLoadingMore } = useStore(feed, (state) => state);
  const width = useStore(viewport, () => document.body.clientWidth);
  const list = useReadingPlace<HTMLUListElement>(css.row!, coverPx);
  return (
    <ul ref={list} className={css.list}>
      {moments.map((moment, at) => {
        const id = momentIdOf(moment);
        return (
          <FeedRow
            key={id || `empty-${at}`}
            scroller={scroller}
            isFirst={at < builtAtOnce}
            onNear={id && id === checkedTo ? () => void feed.checkOn() : undefined}
          >
            {(count) => (
              <LatestCard moment={moment} actions={actions} onOpen={openDetail} width={width} parts={count} />
            )}
          </FeedRow>
        );
      })}
      {hasMore && <FeedEnd key={moments.length} scroller={scroller} onNear={() => void feed.loadMore()} />}
      {isLoadingMore && <li className={css.more} />}
    </ul>
  );
}

/** The moment as it is now, whatever the list knew when it got its place. */
function LatestCard({ moment, ...rest }: ComponentProps<typeof MomentCard>) {
  return <MomentCard moment={useMoment(moment)} {...rest} />;
}

/** Nothing flashes before it is known that there is nothing. */
function NoMoments({ feed, publish }: { feed: Feed['feed']; publish: () => void }) {
  const isSettled = useStore(feed, (state) => state.isSettled);
  const mayPublish = useStore(featureFlags, () => featureFlags.visible('moments_publish'));
  if (!isSettled) return null;
  const button = mayPublish && (
    <Button className={css.publish} onClick={publish}>
      <ImageIcon size={20} />
      发布澜朵圈
    </Button>
  );
  return (
    <div className={css.none}>
      <VemoEmpty icon={CameraIcon} title="还没有动态" sub="记录生活，分享给好友" action={button} />
    </div>
  );
}

function openDetail(moment: JsonMap): void {
  const momentId = momentIdOf(moment);
  if (momentId) void nav.open('moment-detail', { momentId, moment });
}

async function goPublish(): Promise<void> {
  const key = 'moments_publish';
  if (!featureFlags.visible(key)) return;
  if (!featureFlags.enabled(key)) return VemoSnack.show(featureFlags.tip(key));
  void featureFlags.markRedDotSeen(key);
  if (await sessionSlots.blockIfMinorMode(VemoSnack.show)) return;
  await nav.open('moment-publish', { text: '', images: [] });
}
