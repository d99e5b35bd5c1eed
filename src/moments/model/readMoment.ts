import { intOrNone, isMap, type JsonMap, lineOf, textOf, truncatedIntOrNone } from '@/base';
import { MediaUrl, mostMomentPictures } from '@/service';

/**
 * Readers of moments and their comments, which stay as the service sent them: other versions of it write numbers as
 * text and leave keys out.
 */
export function momentIdOf(moment: JsonMap): string {
  return textOf(moment.moment_id).trim();
}

export function commentIdOf(comment: JsonMap): string {
  return textOf(comment.comment_id).trim();
}

export function uidOf(value: unknown): number {
  return truncatedIntOrNone(value) ?? 0;
}

export function isTrue(value: unknown): boolean {
  return ['true', '1', 'yes'].includes(textOf(value).trim().toLowerCase());
}

/** The maps of a list; whatever else stands in it is damage. */
export function mapsIn(value: unknown): JsonMap[] {
  return Array.isArray(value) ? value.filter(isMap) : [];
}

export function userIn(value: unknown): JsonMap {
  return isMap(value) ? value : {};
}

/** The fallback is an id; without one it is the user's own. */
export function displayName(user: JsonMap, fallback: unknown = user.id): string {
  return lineOf(user.nickname).trim() || lineOf(user.username).trim() || textOf(fallback).trim();
}

/** The name of a moment's or comment's author where a nickname counts even when it is empty. */
export function authorName({ user, user_id }: JsonMap): string {
  const { nickname, username } = userIn(user);
  return lineOf(nickname ?? username ?? user_id, displayName(userIn(user), user_id));
}

export function authorUid({ user, user_id }: JsonMap): number {
  return uidOf(user_id ?? userIn(user).id);
}

/** Who wrote a comment, and whom it answers, if anybody. */
export function peopleIn(comment: JsonMap) {
  const [author, answered] = [userIn(comment.user), userIn(comment.reply_user)];
  return {
    author,
    name: displayName(author, comment.user_id),
    answered,
    answeredName: comment.reply_user ? displayName(answered, comment.reply_to_uid) : '',
  };
}

export function likeCountOf({ like_count, like_users }: JsonMap): number {
  if (typeof like_count === 'number') return Math.trunc(like_count);
  const count = intOrNone(like_count) ?? -1;
  return count >= 0 ? count : Array.isArray(like_users) ? like_users.length : 0;
}

/** The addresses of its pictures. */
export function picturesOf({ images }: JsonMap): string[] {
  return (Array.isArray(images) ? images : [])
    .slice(0, mostMomentPictures)
    .map((image) => textOf(image).trim())
    .map((image) => MediaUrl.resolve(image) || image)
    .filter(Boolean);
}

/** How often each emoji was chosen for a comment. */
export function reactionCounts({ reactions }: JsonMap): Map<string, number> {
  const counts = mapsIn(reactions).map(({ emoji, count }) => [lineOf(emoji), intOrNone(count) ?? 0] as const);
  return new Map(counts.filter(([emoji, count]) => emoji && count > 0));
}
