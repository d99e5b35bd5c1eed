import { cutText, firstOf, isMap, type JsonMap, lineOf, parseTime, textOf } from '@/base';
import { directory } from '@/directory';
import { ChatMessage, MediaUrl } from '@/service';
import { groupIdOf, peerUidOf } from '@/session';

/** One favourite as the service writes it. Any of its keys may be missing. */
export type Favorite = JsonMap;

export const idOf = (favorite: Favorite): string => textOf(favorite.fav_id);
export const kindOf = (favorite: Favorite): string => textOf(favorite.msg_type, 'text');
const previewOf = (favorite: Favorite) => textOf(favorite.preview).trim();

export function contentOf({ content }: Favorite): JsonMap {
  return isMap(content) ? content : {};
}

function wordsIn(favorite: Favorite, ...keys: string[]): string {
  return textOf(firstOf(contentOf(favorite), ...keys)).trim();
}

/** The beginning of a text, as far as a card shows it. */
export const inCard = (text: string): string => cutText(text, 600);

export function textOfFavorite(favorite: Favorite): string {
  return wordsIn(favorite, 'text', 'content') || previewOf(favorite);
}

export function fileNameOf(favorite: Favorite): string {
  return wordsIn(favorite, 'name', 'filename', 'file_name') || previewOf(favorite) || '文件';
}

/** In lower case, without its dot. */
export function extensionIn(fileName: string): string {
  return /\.([^.]+)$/.exec(fileName)?.[1]?.toLowerCase() ?? '';
}

export function mediaUrlOf(favorite: Favorite): string {
  return MediaUrl.resolve(wordsIn(favorite, 'url', 'path', 'image'));
}

/** Of a video; empty for one without a cover. */
export function coverUrlOf(favorite: Favorite): string {
  return MediaUrl.resolve(new ChatMessage({ content: contentOf(favorite) }).mediaThumbUrl);
}

const placeholder = /^\[(图片|视频|文件|语音)\]/;

/** What was written to a picture or video. */
export function captionOf(favorite: Favorite): string {
  const words = wordsIn(favorite, 'text', 'content', 'desc');
  if (words && !(placeholder.test(words) && words.length === 4)) return words;
  const preview = previewOf(favorite);
  return placeholder.test(preview) ? '' : preview;
}

export function tagsOf({ tags }: Favorite): string[] {
  return Array.isArray(tags) ? tags.map((tag) => textOf(tag).trim()).filter(Boolean) : [];
}

/** Whether it tells one of its words, or where it comes from. `query` is trimmed and in lower case. */
export function matches(favorite: Favorite, query: string): boolean {
  const words = [
    textOf(favorite.preview),
    textOfFavorite(favorite),
    fileNameOf(favorite),
    sourceOf(favorite),
  ];
  return words.some((text) => text.toLowerCase().includes(query));
}

/** The chat that a favourite comes from. */
export function sourceOf(favorite: Favorite): string {
  const conversationId = textOf(favorite.conversation_id).trim();
  const row = directory.conversations.find((one) => one.conversationId === conversationId);
  const known = (conversationId && row?.displayTitle.trim()) || lineOf(favorite.source_name).trim();
  if (known) return known;
  if (groupIdOf(conversationId)) return '群聊';
  if (!conversationId.startsWith('p_')) return '';
  const peer = peerUidOf(conversationId, directory.myUid);
  return directory.friends.find(({ id }) => id === peer)?.displayName.trim() || '聊天';
}

export function dateLabelOf({ created_at }: Favorite, now = new Date()): string {
  const text = textOf(created_at);
  const ms = parseTime(text);
  if (ms === undefined) return text.slice(0, 10);
  const time = new Date(ms);
  // Rounded, since a day with a change of the clocks has 23 or 25 hours.
  const days = Math.round((midnight(now) - midnight(time)) / 86_400_000);
  if (days === 0) return '今天';
  if (days === 1) return '昨天';
  const day = `${time.getMonth() + 1}月${time.getDate()}日`;
  return time.getFullYear() === now.getFullYear() ? day : `${time.getFullYear()}年${day}`;
}

function midnight(time: Date): number {
  return new Date(time.getFullYear(), time.getMonth(), time.getDate()).getTime();
}
