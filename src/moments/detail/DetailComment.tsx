import { textOf } from '@/base';
import { VemoAvatar } from '@/ui';
import { CommentFrame, type CommentProps } from '../card/CommentFrame';
import { CommentPicture } from '../card/CommentPicture';
import { CommentWords } from '../card/CommentWords';
import { commentTime } from '../model/momentTimes';
import { peopleIn, uidOf } from '../model/readMoment';
import { openMomentUser } from '../openMomentUser';
import css from './MomentDetailPage.module.css';

/** A comment with its author's face and its time. A tap on its words answers it. */
export function DetailComment(props: CommentProps) {
  const { comment, momentId, actions } = props;
  const { author, name, answeredName } = peopleIn(comment);
  const openAuthor = () => void openMomentUser(author, uidOf(comment.user_id ?? author.id));
  return (
    <CommentFrame {...props}>
      <div className={css.comment}>
        <button type="button" className={css.avatar} aria-label={name} onClick={openAuthor}>
          <VemoAvatar name={name} avatar={textOf(author.avatar)} size={36} />
        </button>
        <div className={css.words}>
          <div className={css.line}>
            <button type="button" className={css.name} onClick={openAuthor}>
              {name}
            </button>
            <time>{commentTime(textOf(comment.created_at))}</time>
          </div>
          <button type="button" className={css.said} onClick={() => void actions.comment(momentId, comment)}>
            {answeredName && (
              <>
                回复 <b>{answeredName}</b>：
              </>
            )}
            <CommentWords comment={comment} emojiSize={17} />
          </button>
          <CommentPicture image={comment.image} />
        </div>
      </div>
    </CommentFrame>
  );
}
