import { clamp } from '@/base';

export interface Screen {
  width: number;
  height: number;
  insetTop: number;
  insetBottom: number;
}

/** With its place in the window. */
export interface PlacedScreen extends Screen {
  left: number;
  top: number;
}

interface Area {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export const popupWidth = 148;
export const plusWidth = 158;

const gap = 6;
const edge = 12;

/** An element's place within the screen. */
export function areaIn(screen: PlacedScreen, { left, top, right, bottom }: DOMRect): Area {
  return {
    left: left - screen.left,
    top: top - screen.top,
    right: right - screen.left,
    bottom: bottom - screen.top,
  };
}

/** Below the area, or above it where the screen ends; at least 12 px from the screen's edges. */
export function placePopup(area: Area, height: number, screen: Screen): { left: number; top: number } {
  const lowest = screen.height - screen.insetBottom - edge - height;
  const below = area.bottom + gap;
  const top = below > lowest ? area.top - height - gap : below;
  const highest = screen.insetTop + 8;
  return {
    left: clamp((area.left + area.right - popupWidth) / 2, edge, screen.width - popupWidth - edge),
    top: clamp(top, highest, Math.max(highest, lowest)),
  };
}

/** Hanging from the anchor's lower edge, 8 px within its right one. */
export function placePlus(anchor: Area, screen: Screen): { right: number; top: number } {
  const highest = screen.insetTop + 4;
  return {
    right: clamp(screen.width - anchor.right + 8, 8, screen.width - plusWidth - 8),
    top: clamp(anchor.bottom - 4, highest, Math.max(highest, screen.height - 220)),
  };
}
