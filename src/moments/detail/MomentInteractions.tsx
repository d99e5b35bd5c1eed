import { type JsonMap, textOf } from '@/base';
import { CommentIcon, HeartIcon, VemoAvatar } from '@/ui';
import { VemoMomentThreadExpand } from '../card/VemoMomentThreadExpand';
import type { MomentActions } from '../MomentActions';
import { MomentCommentThread } from '../model/MomentCommentThread';
import { commentIdOf, displayName, mapsIn, momentIdOf, uidOf, userIn } from '../model/readMoment';
import { openMomentUser } from '../openMomentUser';
import { DetailComment } from './DetailComment';
import css from './MomentDetailPage.module.css';

const mostLikers = 30;

interface MomentInteractionsProps {
  moment: JsonMap;
  isMine: boolean;
  myUid: number;
  actions: MomentActions;
}

/** The faces of those who like the moment, and what was said about it. */
export function MomentInteractions({ moment, isMine, myUid, actions }: MomentInteractionsProps) {
  const likers = mapsIn(moment.like_users).slice(0, mostLikers);
  const threads = MomentCommentThread.build(mapsIn(moment.comments));
  if (likers.length === 0 && threads.length === 0) return null;
  const line = (comment: JsonMap) => (
    <DetailComment
      key={commentIdOf(comment)}
      comment={comment}
      momentId={momentIdOf(moment)}
      canDelete={isMine || (myUid > 0 && uidOf(comment.user_id) === myUid)}
      actions={actions}
    />
  );
  return (
    <div className={css.interactions}>
      {likers.length > 0 && (
        <div className={css.likes}>
          <HeartIcon size={18} />
          <div>
            {likers.map((user, at) => (
              <button
                key={textOf(user.id) || at}
                type="button"
                aria-label={displayName(user)}
                onClick={() => void openMomentUser(user)}
              >
                <VemoAvatar name={displayName(user)} avatar={textOf(userIn(user).avatar)} size={32} />
              </button>
            ))}
          </div>
        </div>
      )}
      {likers.length > 0 && threads.length > 0 && <hr />}
      {threads.length > 0 && (
        <div className={css.comments}>
          <CommentIcon size={17} />
          <div>
            {threads.map(({ root, replies }) => (
              <div key={commentIdOf(root)} className={css.thread}>
                {line(root)}
                <VemoMomentThreadExpand
                  key={replies.length}
                  count={replies.length}
                  itemBuilder={(at) => replies[at] && line(replies[at])}
                />
              </div>
            ))}
          </div>
        </div>
      )}
    </div>
  );
}
