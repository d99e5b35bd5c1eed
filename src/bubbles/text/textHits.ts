import { ParleyEmojiCatalog, type ParleyEmojiDef } from './ParleyEmojiCatalog';

/** A part of a text that is more than text. */
export type TextHit = { start: number; end: number; text: string } & (
  | { kind: 'emoji'; emoji: ParleyEmojiDef }
  | { kind: 'url' | 'email' | 'phone' }
);

const mobilePattern = /1[3-9]\d{9}/g;
const urlPattern =
  /(https?:\/\/[^\s\u4e00-\u9fff<>[\]{}|\\^`"「」『』，。；！？、]+)|(www\.[^\s\u4e00-\u9fff<>[\]{}|\\^`"「」『』，。；！？、]+)/gi;
// The lengths that addresses may have: without them a long run of letters would take quadratic time.
const phoneOrEmailPattern = /(\d{7,15})|([a-zA-Z0-9._%+-]{1,64}@[a-zA-Z0-9.-]{1,255}\.[a-zA-Z]{2,})/g;

/** Emoji and mobile numbers. */
export function findEmojiAndMobiles(text: string): TextHit[] {
  return withMatches(findEmoji(text), text, mobilePattern, () => 'phone');
}

/** Emoji and links, and when asked phone numbers and e-mail addresses: the earlier kinds win over the later. */
export function findLinks(text: string, detectPhoneEmail: boolean): TextHit[] {
  const links = withMatches(findEmoji(text), text, urlPattern, () => 'url');
  if (!detectPhoneEmail) return links;
  return withMatches(links, text, phoneOrEmailPattern, (match) => (match.includes('@') ? 'email' : 'phone'));
}

function findEmoji(text: string): TextHit[] {
  return ParleyEmojiCatalog.findTokenHits(text).map(({ def, start, end }) => ({
    kind: 'emoji',
    emoji: def,
    text: def.token,
    start,
    end,
  }));
}

/** Adds the matches that overlap none of the hits. Both lists rise, so one pass over each is enough. */
function withMatches(
  taken: TextHit[],
  text: string,
  pattern: RegExp,
  kindOf: (match: string) => 'url' | 'email' | 'phone',
): TextHit[] {
  const free: TextHit[] = [];
  let next = 0;
  for (const { 0: match, index: start } of text.matchAll(pattern)) {
    const end = start + match.length;
    while (next < taken.length && taken[next]!.end <= start) next++;
    if (next === taken.length || taken[next]!.start >= end) {
      free.push({ kind: kindOf(match), text: match, start, end });
    }
  }
  return free.length > 0 ? [...taken, ...free].sort((a, b) => a.start - b.start) : taken;
}
