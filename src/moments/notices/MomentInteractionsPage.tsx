/*
 * Shows the page that lists who liked or commented on the user's moments. `MomentNotices` loads
 * the notices and holds the state; the page draws it as a spinner, an empty note, a list or a
 * retry view. In a row the picture and name lead to the person, the rest to the moment.
 */
import { type JsonMap, lineOf, longToastMs, textOf, usePageState, useStore } from '@/base';
import { ParleyEmojiText } from '@/bubbles';
import { nav } from '@/nav';
import { imClient } from '@/session';
import {
  ImageIcon,
  LiveTime,
  LoadState,
  Page,
  Spinner,
  useWork,
  VemoAvatar,
  VemoCachedNetImage,
  VemoPullRefresh,
  VemoToast,
} from '@/ui';
import { FullHeartIcon } from '../card/icons';
import { noticeTime } from '../model/momentTimes';
import { momentIdOf, userIn } from '../model/readMoment';
import { moments } from '../moments';
import { openMomentUser } from '../openMomentUser';
import css from './MomentInteractionsPage.module.css';
import { MomentNotices } from './MomentNotices';
import { readInteractions } from './readInteractions';

/** Who has liked and commented the user's moments. */
export default function MomentInteractionsPage() {
  const page = usePageState(
    () =>
      new MomentNotices({
        store: moments,
        read: readInteractions,
        // Wrapped in a function so that `onPacket` is still called on `imClient`.
        onPacket: (listener) => imClient.onPacket(listener),
        toast: (text) => VemoToast.show(text, longToastMs),
      }),
  );
  // `notices` is undefined as long as nothing could be loaded, which is not the same as an empty
  // list: the first offers a retry, the second says there are no messages.
  const { notices, isLoading } = useStore(page, (state) => state);
  const [isRetrying, retry] = useWork();
  // The row keys count from the end of the list, so older rows keep theirs when a notice arrives
  // on top: the first of 3 has key number 3, and as the second of 4 it still has 4 - 1 = 3.
  return (
    <Page title="消息" bodyClassName={css.body}>
      {isLoading ? (
        <div className={css.middle}>
          <Spinner />
        </div>
      ) : notices?.length === 0 ? (
        <div className={css.middle}>暂无消息</div>
      ) : (
        <VemoPullRefresh onRefresh={() => page.load()}>
          {notices ? (
            <ul className={css.list}>
              {notices.map((notice, at) => (
                <li key={`${notices.length - at} ${textOf(notice.created_at)}`}>
                  <InteractionRow notice={notice} />
                </li>
              ))}
            </ul>
          ) : (
            <LoadState retry={isRetrying ? undefined : () => void retry(() => page.load())} />
          )}
        </VemoPullRefresh>
      )}
    </Page>
  );
}

function InteractionRow({ notice }: { notice: JsonMap }) {
  // A notice without a readable actor gives an empty map, so the row is still drawn and still
  // opens its moment.
  const actor = userIn(notice.actor);
  const name = lineOf(actor.nickname);
  const openActor = () => void openMomentUser(actor);
  // The row is a plain box with three separate buttons, since HTML doesn't allow one button inside
  // another.
  return (
    <div className={css.row}>
      <button type="button" className={css.avatar} aria-label={name} onClick={openActor}>
        <VemoAvatar name={name} avatar={textOf(actor.avatar)} size={48} />
      </button>
      <div className={css.column}>
        <button type="button" className={css.name} onClick={openActor}>
          {name}
        </button>
        {textOf(notice.type) === 'like' ? (
          <FullHeartIcon size={16} color="var(--vemo-badge)" />
        ) : (
          <p className={css.words}>
            <ParleyEmojiText text={textOf(notice.content)} />
          </p>
        )}
        <LiveTime text={textOf(notice.created_at)} say={noticeTime} />
      </div>
      <MomentThumb url={textOf(notice.moment_thumb)} text={lineOf(notice.moment_text).trim()} />
      {/* The whole row leads to the moment; the person's picture and name lie above it. */}
      <button
        type="button"
        className={css.open}
        aria-label={`${name}：查看动态`}
        onClick={() => openMoment(notice)}
      />
    </div>
  );
}

/** The moment's first picture, or its first words. */
function MomentThumb({ url, text }: { url: string; text: string }) {
  // Made before the address is checked because it serves twice: in place of a missing picture, and
  // as the picture's error view. A moment without text gets an icon.
  const words = <span className={css.thumb}>{text ? <span>{text}</span> : <ImageIcon size={22} />}</span>;
  if (!url) return words;
  return <VemoCachedNetImage url={url} width={56} height={56} className={css.picture} error={words} />;
}

function openMoment(notice: JsonMap): void {
  // A notice carries its moment's id under the same key as a moment does, so the same reader
  // works. Blanks are trimmed, and an id of blanks alone leads to the toast.
  const momentId = momentIdOf(notice);
  if (momentId) void nav.open('moment-detail', { momentId });
  else VemoToast.show('动态不存在或已删除', 1000);
}
