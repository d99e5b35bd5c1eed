/** What the badge draws, and which of its motions are under way. */
export interface BadgeLook {
  count: number;
  isDot: boolean;
  label: string;
  /** The label that is rolling out. */
  oldLabel: string;
  fade: 'none' | 'in' | 'out';
  /** Grows by one with every bounce. */
  bounces: number;
  bounceDelayMs: number;
}

export const flipMs = 250;
export const fadeMs = 220;

export function labelOf(count: number): string {
  if (count < 1) return '';
  return count < 100 ? String(count) : '99+';
}

function labelIn(count: number, isDot: boolean): string {
  return isDot && count >= 1 ? '•' : labelOf(count);
}

export function firstLook(count: number, isDot: boolean): BadgeLook {
  return {
    count,
    isDot,
    label: labelIn(count, isDot),
    oldLabel: '',
    fade: 'none',
    bounces: 0,
    bounceDelayMs: 0,
  };
}

/** How the badge goes on when its count or kind changes. */
export function nextLook(look: BadgeLook, count: number, isDot: boolean): BadgeLook {
  const next = { ...look, count, isDot, label: labelIn(count, isDot), oldLabel: '' };
  const bounced = { bounces: look.bounces + 1, bounceDelayMs: 0 };
  // The last label stays until it has faded out.
  if (count < 1) {
    const emptied = { ...look, count, isDot };
    return look.count < 1 ? emptied : { ...emptied, oldLabel: '', fade: 'out' };
  }
  if (look.count < 1) return { ...next, ...bounced, fade: 'in' };
  const hasGrown = count > look.count;
  if (isDot) return hasGrown || !look.isDot ? { ...next, ...bounced } : next;
  if (next.label === look.label) return hasGrown ? { ...next, ...bounced } : next;
  const flipped = { ...next, oldLabel: look.label };
  return hasGrown ? { ...flipped, ...bounced, bounceDelayMs: flipMs } : flipped;
}
