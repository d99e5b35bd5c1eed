import { memo } from 'react';
import { clamp, type JsonMap, lineOf, textOf, useStore } from '@/base';
import { ParleyEmojiText } from '@/bubbles';
import { sessionController } from '@/session';
import { LiveTime, VemoAvatar } from '@/ui';
import { Vanishing } from '../effects/Vanishing';
import { type MomentActions, momentKey } from '../MomentActions';
import { MomentCommentThread } from '../model/MomentCommentThread';
import { relativeTime } from '../model/momentTimes';
import {
  authorName,
  authorUid,
  commentIdOf,
  isTrue,
  likeCountOf,
  mapsIn,
  momentIdOf,
  picturesOf,
  uidOf,
  userIn,
} from '../model/readMoment';
import { openMomentUser } from '../openMomentUser';
import { MomentShareHelper } from '../share/MomentShareHelper';
import { CommentLine } from './CommentLine';
import { LikeLine } from './LikeLine';
import css from './MomentCard.module.css';
import { VemoMomentActionBar } from './VemoMomentActionBar';
import { VemoMomentImageGrid } from './VemoMomentImageGrid';
import { VemoMomentThreadExpand } from './VemoMomentThreadExpand';

export const momentParts = 4;

interface MomentCardProps {
  moment: JsonMap;
  actions: MomentActions;
  /** Opens the moment's own page. */
  onOpen: (moment: JsonMap) => void;
  /** The width of the list. */
  width: number;
  /** How much of it is there already: the text, the pictures, the buttons, the comments. */
  parts?: number;
}

/** The sides, the avatar and what lies between it and the text. */
const besideText = 82;

/** One moment in a list, with its likes and comments. */
export const MomentCard = memo(function MomentCard(props: MomentCardProps) {
  const { moment, actions, onOpen, width, parts = momentParts } = props;
  const myUid = useStore(sessionController, ({ session }) => session?.id ?? 0);
  const id = momentIdOf(moment);
  const uid = authorUid(moment);
  const isMine = uid > 0 && uid === myUid;
  const author = userIn(moment.user);
  const name = authorName(moment);
  const location = lineOf(moment.location);
  const openAuthor = () => void openMomentUser(author, uid);
  return (
    <Vanishing among={actions.vanishings} name={id && momentKey(id)}>
      <article className={css.card} aria-label={name}>
        <button type="button" className={css.avatar} aria-label={name} onClick={openAuthor}>
          <VemoAvatar name={name} avatar={textOf(author.avatar)} size={40} />
        </button>
        <div className={css.column}>
          <button type="button" className={css.author} onClick={openAuthor}>
            {name}
          </button>
          <Words moment={moment} onOpen={onOpen} />
          {parts > 1 && <Pictures moment={moment} width={width} />}
          {location && <p className={css.location}>{location}</p>}
          {parts > 2 && <Foot moment={moment} isMine={isMine} actions={actions} />}
          {parts > 3 && <Interactions moment={moment} myUid={myUid} actions={actions} />}
        </div>
      </article>
    </Vanishing>
  );
});

// Each part is kept as it is while the next ones are added.

const Words = memo(function Words({ moment, onOpen }: Pick<MomentCardProps, 'moment' | 'onOpen'>) {
  const text = textOf(moment.content);
  if (!text) return null;
  return (
    <button type="button" className={css.text} onClick={() => onOpen(moment)}>
      <ParleyEmojiText text={text} />
    </button>
  );
});

const Pictures = memo(function Pictures({ moment, width }: Pick<MomentCardProps, 'moment' | 'width'>) {
  return (
    <VemoMomentImageGrid pictures={picturesOf(moment)} gridWidth={clamp(width - besideText, 120, 520)} />
  );
});

interface FootProps {
  moment: JsonMap;
  isMine: boolean;
  actions: MomentActions;
}

const Foot = memo(function Foot({ moment, isMine, actions }: FootProps) {
  const id = momentIdOf(moment);
  return (
    <div className={css.foot}>
      <LiveTime text={textOf(moment.created_at)} say={relativeTime} />
      {isMine && (
        <button
          type="button"
          className={css.delete}
          onClick={() => void actions.deleteMoment(moment, '确定删除这条澜朵圈？')}
        >
          删除
        </button>
      )}
      <VemoMomentActionBar
        isLiked={isTrue(moment.liked)}
        onLike={() => actions.toggleLike(id)}
        onComment={() => void actions.comment(id)}
        onShare={() => void MomentShareHelper.openShareSheet(moment)}
      />
    </div>
  );
});

interface InteractionsProps {
  moment: JsonMap;
  myUid: number;
  actions: MomentActions;
}

const Interactions = memo(function Interactions({ moment, myUid, actions }: InteractionsProps) {
  const hasLikes = likeCountOf(moment) > 0 || mapsIn(moment.like_users).length > 0;
  const threads = MomentCommentThread.build(mapsIn(moment.comments));
  if (!hasLikes && threads.length === 0) return null;
  const isMine = myUid > 0 && authorUid(moment) === myUid;
  const line = (comment: JsonMap) => (
    <CommentLine
      key={commentIdOf(comment)}
      comment={comment}
      momentId={momentIdOf(moment)}
      canDelete={isMine || (myUid > 0 && uidOf(comment.user_id ?? userIn(comment.user).id) === myUid)}
      actions={actions}
    />
  );
  return (
    <div className={css.interactions}>
      {hasLikes && <LikeLine moment={moment} />}
      {hasLikes && threads.length > 0 && <hr />}
      {threads.map(({ root, replies }) => (
        <div key={commentIdOf(root)}>
          {line(root)}
          <VemoMomentThreadExpand
            key={replies.length}
            count={replies.length}
            itemBuilder={(at) => replies[at] && line(replies[at])}
          />
        </div>
      ))}
    </div>
  );
});
