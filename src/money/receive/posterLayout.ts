import { clamp } from '@/base';

interface PosterLayout {
  /** The square that the code fills. */
  code: { left: number; top: number; side: number };
  /** The side of the picture in the middle of the code. */
  badge: number;
  amount: { centre: number; maxWidth: number; fontSize: number; topFor: (lineHeight: number) => number };
}

/** Where things stand in the artwork's blank area, on a poster of this size. */
export function posterLayout(width: number, height: number, hasAmount: boolean): PosterLayout {
  const left = (width * 172) / 743;
  const right = (width * 572) / 743;
  const top = (height * 473) / 1024;
  const bottom = (height * 27) / 32;
  const areaWidth = right - left;
  const areaHeight = bottom - top;
  const centre = (left + right) / 2;
  const margin = 0.09 * areaHeight;
  const room = areaHeight - margin - (hasAmount ? 0.22 * areaHeight : margin);
  const side = clamp(Math.floor(Math.min(areaWidth * 0.82, room)), 120, areaWidth);
  const codeTop = top + margin + (room - side) / 2;
  const codeBottom = codeTop + side;
  return {
    code: { left: centre - side / 2, top: codeTop, side },
    badge: clamp(Math.round(0.22 * side), 48, 220),
    amount: {
      centre,
      maxWidth: 0.92 * areaWidth,
      fontSize: clamp(0.085 * areaWidth, 28, 56),
      topFor: (lineHeight) => {
        const lowest = Math.max(codeBottom + 4, bottom - lineHeight - 8);
        return clamp(codeBottom + 0.4 * (bottom - codeBottom - lineHeight), codeBottom + 4, lowest);
      },
    },
  };
}
