import { clamp } from '@/base';
import { easeOut } from '../effects/easing';

/** The title bar that is left of the cover. */
export const barHeight = 44;

/** How high the cover is on a screen, without the status bar. */
export function coverHeight(screenHeight: number): number {
  return clamp(Math.round(screenHeight * 0.32), 220, 300);
}

/** So far the list scrolls until only the title bar is left of the cover. */
export function discoverCoverCollapseRange(bodyHeight: number): number {
  return clamp(bodyHeight - barHeight, 1, 4000);
}

/** How the cover looks at a scroll position. A pulled list shows it whole. */
export function coverLook(scroll: number, pull: number, range: number) {
  const away = pull > 0.5 ? 0 : clamp(scroll, 0, range);
  const progress = away / range;
  return {
    /** So far the cover has moved out of sight, in px. */
    away,
    progress,
    veil: clamp(0.08 + 0.62 * progress, 0, 0.72),
    bar: easeOut(progress),
    title: easeOut(clamp((progress - 0.35) / 0.55, 0, 1)),
    head: clamp(1 - 1.35 * progress, 0, 1),
  };
}

/** Where a list that was let go with the cover half open comes to rest; none where it may stay. */
export function snapTarget(position: number, pxPerSecond: number, range: number): number | undefined {
  if (range <= 1 || position <= 0.5 || position >= range - 0.5) return undefined;
  if (Math.abs(pxPerSecond) > 280) return pxPerSecond > 0 ? range : 0;
  return position >= 0.45 * range ? range : 0;
}
