/** A curve of CSS, for what is painted by script. */
function bezier(x1: number, y1: number, x2: number, y2: number): (share: number) => number {
  const at = (a: number, b: number, t: number) => 3 * a * t * (1 - t) ** 2 + 3 * b * t * t * (1 - t) + t ** 3;
  return (share) => {
    if (share <= 0 || share >= 1) return share <= 0 ? 0 : 1;
    let [low, high] = [0, 1];
    for (let step = 0; step < 16; step++) {
      const middle = (low + high) / 2;
      if (at(x1, x2, middle) < share) low = middle;
      else high = middle;
    }
    return at(y1, y2, low);
  };
}

export const easeOut = bezier(0, 0, 0.58, 1);
export const easeInOut = bezier(0.42, 0, 0.58, 1);
export const easeOutCubic = bezier(0.215, 0.61, 0.355, 1);
