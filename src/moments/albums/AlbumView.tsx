import type { ReactNode } from 'react';
import { type JsonMap, textOf, useStore } from '@/base';
import { ParleyEmojiText } from '@/bubbles';
import { nav, usePage } from '@/nav';
import { BackButton, BrokenImageIcon, LiveTime, NoRows, Spinner, VemoAvatar, VemoCachedNetImage } from '@/ui';
import { MomentCoverPicture } from '../feed/MomentCoverPicture';
import { albumDay } from '../model/momentTimes';
import { momentIdOf, picturesOf } from '../model/readMoment';
import { useReadingPlace } from '../useReadingPlace';
import css from './AlbumView.module.css';
import { groupByDay, type MomentAlbum } from './MomentAlbum';

interface AlbumViewProps {
  album: MomentAlbum;
  name: string;
  avatar: string;
  /** Told when there are no moments. */
  emptyText: string;
  /** The scrolling element around it all. */
  wrap: (content: ReactNode) => ReactNode;
}

/** Somebody's moments by day, under their cover. */
export function AlbumView({ album, name, avatar, emptyText, wrap }: AlbumViewProps) {
  const page = usePage();
  const { moments, coverUrl, isLoading, hasFailed, isHidden } = useStore(album, (state) => state);
  if (isLoading)
    return (
      <div className={css.page}>
        <BackButton className={css.back} onClick={page.back} />
        <div className={css.loading}>
          <Spinner />
        </div>
      </div>
    );
  const noMoments = isHidden ? (
    <p className={css.empty}>已设置不看对方澜朵圈</p>
  ) : (
    <NoRows isLoading={false} hasFailed={hasFailed} retry={() => void album.load()}>
      <p className={css.empty}>{emptyText}</p>
    </NoRows>
  );
  return (
    <div className={css.page}>
      {wrap(
        <>
          <header className={css.head}>
            <div className={css.cover}>
              <MomentCoverPicture url={coverUrl} />
            </div>
            <BackButton className={`${css.back} ${css.light}`} onClick={page.back} />
            <h1 className={css.name}>{name}</h1>
            <span className={css.avatar}>
              <VemoAvatar name={name} avatar={avatar} size={68} />
            </span>
          </header>
          {moments.length === 0 ? noMoments : <Days album={album} />}
        </>,
      )}
    </div>
  );
}

/** From here on most of the cover is gone. */
const coverPx = 200;

function Days({ album }: { album: MomentAlbum }) {
  const moments = useStore(album, (state) => state.moments);
  const open = (moment: JsonMap) => {
    const momentId = momentIdOf(moment);
    if (momentId) void nav.open('moment-detail', { momentId, moment });
  };
  const list = useReadingPlace<HTMLDivElement>(css.card!, coverPx);
  return (
    <div ref={list} className={css.days}>
      {[...groupByDay(moments)].map(([day, ofDay]) => (
        <section key={day} className={css.day} aria-label={day}>
          <h2>
            <LiveTime text={textOf(ofDay[0]?.created_at)} say={albumDay} />
          </h2>
          <div className={css.cards}>
            {ofDay.map((moment, at) => (
              <button
                key={momentIdOf(moment) || at}
                type="button"
                className={css.card}
                onClick={() => open(moment)}
              >
                <MomentWords moment={moment} />
                <AlbumThumbs pictures={picturesOf(moment)} />
              </button>
            ))}
          </div>
        </section>
      ))}
    </div>
  );
}

function MomentWords({ moment }: { moment: JsonMap }) {
  const text = textOf(moment.content);
  return (
    text && (
      <span className={css.text}>
        <ParleyEmojiText text={text} />
      </span>
    )
  );
}

function AlbumThumbs({ pictures }: { pictures: readonly string[] }) {
  if (pictures.length === 0) return null;
  return (
    <span className={css.thumbs}>
      {pictures.map((url, at) => (
        <span key={at}>
          <VemoCachedNetImage url={url} width={72} height={72} error={<BrokenImageIcon size={22} />} />
        </span>
      ))}
    </span>
  );
}
