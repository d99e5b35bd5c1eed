import type { JsonMap } from '@/base';
import { peopleIn, uidOf } from '../model/readMoment';
import { openMomentUser } from '../openMomentUser';
import { CommentFrame, type CommentProps } from './CommentFrame';
import { CommentPicture } from './CommentPicture';
import { CommentWords } from './CommentWords';
import css from './MomentCard.module.css';

/** A comment in one paragraph: who, to whom, what. A tap answers it. */
export function CommentLine(props: CommentProps) {
  const { comment, momentId, actions } = props;
  const { author, name, answered, answeredName } = peopleIn(comment);
  return (
    <CommentFrame {...props}>
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the moment's comment button is there for keyboards. */}
      <p data-tap className={css.comment} onClick={() => void actions.comment(momentId, comment)}>
        <NameLink name={name} user={author} uid={comment.user_id} />
        {answeredName && (
          <>
            {' 回复 '}
            <NameLink name={answeredName} user={answered} uid={comment.reply_to_uid} />
          </>
        )}
        ：
        <CommentWords comment={comment} emojiSize={16} />
      </p>
      <CommentPicture image={comment.image} />
    </CommentFrame>
  );
}

interface NameLinkProps {
  name: string;
  user: JsonMap;
  uid?: unknown;
  /** Follows the name, and never begins a line. */
  after?: string;
}

/** A name that leads to the person, as far as they are known. */
export function NameLink({ name, user, uid, after }: NameLinkProps) {
  const id = uidOf(uid ?? user.id);
  const words = (
    <>
      {name}
      {after && <span className={css.after}>{after}</span>}
    </>
  );
  if (id < 1) return <b className={css.name}>{words}</b>;
  return (
    <button
      type="button"
      className={css.name}
      onClick={(event) => {
        event.stopPropagation();
        void openMomentUser(user, id);
      }}
    >
      {words}
    </button>
  );
}
