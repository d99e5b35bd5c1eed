import { clamp } from '@/base';
import type { Screen } from '@/ui';

export const menuWidth = 268;
const perRow = 5;

const rowHeight = 54;
const gap = 10;
const edge = 8;

/** What the menu points at: `x`, and the upper and lower end of the bubble or finger. */
export interface MenuAnchor {
  x: number;
  top: number;
  bottom: number;
}

interface MenuPlace {
  left: number;
  top: number;
  isBelow: boolean;
  /** Of the arrow's tip, within the menu. It keeps clear of the rounded corners. */
  arrowX: number;
}

/** Above the anchor where there is room, below it otherwise. */
export function placeMessageMenu(anchor: MenuAnchor, count: number, screen: Screen): MenuPlace {
  const rows = Math.ceil(count / perRow);
  const height = rows * rowHeight + 18 + (rows > 1 ? 3 : 0);
  const highest = screen.insetTop + edge;
  const lowest = Math.max(highest, screen.height - screen.insetBottom - edge - height);
  const above = anchor.top - height - gap;
  const isBelow = above < highest;
  const left = clamp(anchor.x - menuWidth / 2, edge, screen.width - menuWidth - edge);
  return {
    left,
    top: Math.min(isBelow ? anchor.bottom + gap : above, lowest),
    isBelow,
    arrowX: clamp(anchor.x - left, 14, menuWidth - 14),
  };
}
