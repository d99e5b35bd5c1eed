/*
 * Makes changed copies of moments and comments for likes, comments and reactions. `toggleLike` and
 * `react` take the object itself, while the `with…` functions return an `Edit` that can be applied
 * later to whatever state the moment has by then. Counts are kept in step with the lists and never
 * fall below zero when something is taken away.
 */
import { intOf, intOrNone, type JsonMap, textOf } from '@/base';
import type { UserSession } from '@/service';
import { commentIdOf, isTrue, likeCountOf, mapsIn } from './readMoment';

/** Copies of moments with one thing changed. A moment that a view or the cache holds never changes itself. */
type Edit = (moment: JsonMap) => JsonMap;

const likeKeys = ['liked', 'like_count', 'like_users'] as const;

/**
 * Ids are compared as text, so '5' and 5 are the same user. Without a session nobody is added to
 * or taken off the list, but the flag and the count still change.
 */
export function toggleLike(moment: JsonMap, me: UserSession | null): JsonMap {
  const isLiked = isTrue(moment.liked);
  const others = mapsIn(moment.like_users).filter(({ id }) => !me || textOf(id) !== String(me.id));
  const likers = mapsIn(moment.like_users);
  const count = likeCountOf(moment);
  if (isLiked) return { ...moment, liked: false, like_count: Math.max(0, count - 1), like_users: others };
  // The list may name the user although `liked` is not set; then they aren't added a second time.
  const isListed = others.length < likers.length;
  const mine = me && { id: me.id, nickname: me.nickname, username: me.username, avatar: me.avatar };
  return {
    ...moment,
    liked: true,
    like_count: count + 1,
    like_users: mine && !isListed ? [mine, ...likers] : likers,
  };
}

/** Takes over only who likes the moment, so that a comment that has come in meanwhile stays. */
export function withLikesOf(source: JsonMap): Edit {
  // A key that the source lacks is written as undefined, so the former value doesn't survive.
  return (moment) => ({ ...moment, ...Object.fromEntries(likeKeys.map((key) => [key, source[key]])) });
}

export function withComment(comment: JsonMap): Edit {
  return (moment) => {
    // The new comment is already in this list, hence the minus one in the fallback below: one
    // former comment and no count gives (2 - 1) + 1 = 2.
    const comments = [...listIn(moment.comments), comment];
    return {
      ...moment,
      comments,
      comment_count: (intOrNone(moment.comment_count) ?? comments.length - 1) + 1,
    };
  };
}

export function withoutComment(commentId: string): Edit {
  return (moment) => {
    const comments = mapsIn(moment.comments).filter((comment) => commentIdOf(comment) !== commentId);
    // Without a readable count the result is the number of comments that are left: with one left,
    // 1 + 1 - 1 = 1.
    const count = intOf(moment.comment_count, comments.length + 1);
    return { ...moment, comments, comment_count: Math.max(0, count - 1) };
  };
}

export function withChangedComment(commentId: string, change: Edit): Edit {
  return (moment) => ({
    ...moment,
    comments: mapsIn(moment.comments).map((comment) =>
      commentIdOf(comment) === commentId ? change(comment) : comment,
    ),
  });
}

/** Chooses the emoji for the user, in place of a former one. The same one again takes it back. */
export function react(comment: JsonMap, emoji: string): JsonMap {
  // The former choice is taken back first, whichever emoji comes now. Choosing the same one again
  // then needs only `my_emoji` emptied.
  const former = textOf(comment.my_emoji);
  let reactions = mapsIn(comment.reactions);
  if (former) {
    reactions = reactions.flatMap((reaction): JsonMap[] => {
      if (textOf(reaction.emoji) !== former) return [reaction];
      // A reaction without a readable count is taken as the user's own single one, so it drops to
      // 0 and leaves the list.
      const count = intOf(reaction.count, 1) - 1;
      return count > 0 ? [{ ...reaction, count, mine: false }] : [];
    });
  }
  if (former === emoji) return { ...comment, reactions, my_emoji: '' };
  const at = reactions.findIndex((reaction) => textOf(reaction.emoji) === emoji);
  // For an emoji nobody has chosen yet `at` is -1, the entry is undefined and the count starts at
  // 1.
  const chosen = { emoji, count: intOf(reactions[at]?.count) + 1, mine: true };
  return {
    ...comment,
    my_emoji: emoji,
    reactions: at < 0 ? [...reactions, chosen] : reactions.with(at, { ...reactions[at], ...chosen }),
  };
}

function listIn(value: JsonMap[string]) {
  return Array.isArray(value) ? value : [];
}
