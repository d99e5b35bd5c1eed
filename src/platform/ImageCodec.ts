export interface PixelSize {
  width: number;
  height: number;
}

/** A decoded picture, held where it was decoded. `release` it when done. */
export interface Picture extends PixelSize {
  resize(width: number, height: number): Promise<Picture>;
  /** `quality` is 1 to 100. Clear parts turn white. */
  encodeJpeg(quality: number): Promise<Blob>;
  encodePng(): Promise<Blob>;
  release(): void;
}

/** Decoding, scaling and encoding of pictures off the page's thread. */
export interface ImageCodec {
  /** The size as shown, orientation applied; none when the content is no readable picture. */
  probe(blob: Blob): Promise<PixelSize | undefined>;
  /** Decodes the first frame, scaled down so that its longest side is at most `maxSide` (0: no limit). */
  decode(blob: Blob, maxSide?: number): Promise<Picture | undefined>;
}

/** The size scaled down so that its longest side is at most `maxSide` (0: no limit). */
export function fitSide({ width, height }: PixelSize, maxSide: number): PixelSize {
  const longest = Math.max(width, height);
  if (maxSide < 1 || longest <= maxSide) return { width, height };
  return {
    width: Math.max(1, Math.round((width * maxSide) / longest)),
    height: Math.max(1, Math.round((height * maxSide) / longest)),
  };
}
