import { clamp } from '@/base';

/** In the order of the bar. */
export const reactionEmoji = ['❤️', '😂', '😮', '😢', '👍', '🔥'] as const;

export interface Box {
  left: number;
  top: number;
  width: number;
}

/** Where the bar stands: above the comment, within the screen. */
export function placeBar(comment: Box, screen: { width: number; height: number }): Box {
  const width = Math.min(screen.width - 32, 280);
  return {
    width,
    left: clamp(comment.left + comment.width / 2 - width / 2, 16, screen.width - 16 - width),
    top: clamp(comment.top - 58, 8, screen.height),
  };
}

/** The emoji that a finger points at, or -1. It may be anywhere below, but not far above. */
export function emojiAt(x: number, y: number, comment: Box, bar: Box): number {
  const along = x - bar.left;
  if (along < 0 || along > bar.width || y < comment.top - 104) return -1;
  return Math.min(Math.floor((along / bar.width) * reactionEmoji.length), reactionEmoji.length - 1);
}

/** The chips under a comment: the bar's emoji first. */
const mostChips = 20;

export function chipsOf(counts: ReadonlyMap<string, number>): [emoji: string, count: number][] {
  const order = (emoji: string) => (reactionEmoji as readonly string[]).indexOf(emoji);
  const rank = (emoji: string) => (order(emoji) < 0 ? reactionEmoji.length : order(emoji));
  return [...counts]
    .filter(([, count]) => count > 0)
    .sort(([a], [b]) => rank(a) - rank(b))
    .slice(0, mostChips);
}
