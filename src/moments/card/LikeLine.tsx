import type { JsonMap } from '@/base';
import { displayName, likeCountOf, mapsIn, uidOf } from '../model/readMoment';
import { NameLink } from './CommentLine';
import { FullHeartIcon } from './icons';
import css from './MomentCard.module.css';

const mostNames = 100;

/** Who likes a moment, as far as the service has named them. */
export function LikeLine({ moment }: { moment: JsonMap }) {
  const count = likeCountOf(moment);
  const likers = mapsIn(moment.like_users)
    .slice(0, mostNames)
    .filter((user) => displayName(user));
  if (likers.length === 0 && count < 1) return null;
  return (
    <p className={css.likes}>
      <FullHeartIcon size={14} color="#fa5151" className={css.heart} />
      {likers.map((user, at) => (
        <NameLink
          key={`${likers.length - at} ${uidOf(user.id ?? user.user_id)}`}
          name={displayName(user)}
          user={user}
          after={at < likers.length - 1 ? '，' : undefined}
        />
      ))}
      {likers.length === 0 ? `${count}人赞` : likers.length < count && ` 等${count}人`}
    </p>
  );
}
