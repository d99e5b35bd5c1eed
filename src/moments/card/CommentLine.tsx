import { type JsonMap, textOf } from '@/base';
import { ParleyEmojiText } from '@/bubbles';
import { displayName, uidOf, userIn } from '../model/readMoment';
import { openMomentUser } from '../openMomentUser';
import { CommentFrame, type CommentProps } from './CommentFrame';
import { CommentPicture } from './CommentPicture';
import css from './MomentCard.module.css';

/** A comment in one paragraph: who, to whom, what. A tap answers it. */
export function CommentLine(props: CommentProps) {
  const { comment, momentId, actions } = props;
  const text = textOf(comment.content);
  const hasPicture = textOf(comment.image).trim() !== '';
  const [author, answered] = [userIn(comment.user), userIn(comment.reply_user)];
  const answeredName = comment.reply_user ? displayName(answered, comment.reply_to_uid) : '';
  return (
    <CommentFrame {...props}>
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the moment's comment button is there for keyboards. */}
      <p className={css.comment} onClick={() => void actions.comment(momentId, comment)}>
        <NameLink name={displayName(author, comment.user_id)} user={author} uid={comment.user_id} />
        {answeredName && (
          <>
            {' 回复 '}
            <NameLink name={answeredName} user={answered} uid={comment.reply_to_uid} />
          </>
        )}
        ：{text || !hasPicture ? <ParleyEmojiText text={text} emojiSize={16} /> : '[图片]'}
      </p>
      <CommentPicture image={comment.image} />
    </CommentFrame>
  );
}

/** A name that leads to the person, as far as they are known. */
export function NameLink({ name, user, uid }: { name: string; user: JsonMap; uid?: unknown }) {
  const id = uidOf(uid ?? user.id);
  if (id < 1) return <b className={css.name}>{name}</b>;
  return (
    <button
      type="button"
      className={css.name}
      onClick={(event) => {
        event.stopPropagation();
        void openMomentUser(user, id);
      }}
    >
      {name}
    </button>
  );
}
