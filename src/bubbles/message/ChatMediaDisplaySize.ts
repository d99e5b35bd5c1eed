interface BoxSize {
  width: string;
  height: string;
}

/** The box of a picture in a chat, known before the picture is there, so that no row moves when it arrives. */
export const ChatMediaDisplaySize = {
  /** `maxWidth` and the result are CSS lengths: the box follows the screen by itself. */
  fit(width: number, height: number, maxWidth: string): BoxSize {
    if (width <= 0 || height <= 0) return square(`min(${maxWidth}, 96px)`);
    const ratio = width / height;
    return ratio >= 1
      ? { width: maxWidth, height: `clamp(64px, ${maxWidth} / ${ratio}, 185px)` }
      : { width: `clamp(64px, ${ratio * 185}px, ${maxWidth})`, height: '185px' };
  },
};

export function square(side: string): BoxSize {
  return { width: side, height: side };
}
