import { fitSide, type ImageCodec, type Picture, type PixelSize } from '../ImageCodec';

export interface Encoding extends PixelSize {
  type: 'image/jpeg' | 'image/png';
  quality: number;
}

/** Knows the pictures it was told of; everything else is undecodable. Encoded pictures are known, too. */
export class FakeImageCodec implements ImageCodec {
  /** Every encoding asked for, in order. */
  readonly encodings: Encoding[] = [];
  /** How many bytes an encoding takes. */
  encodedBytes: (encoding: Encoding) => number = () => 1000;
  /** Pictures decoded and not yet released. */
  held = 0;
  private readonly sizes = new Map<Blob, PixelSize>();

  /** Makes the blob a picture of this size. */
  add<T extends Blob>(blob: T, width: number, height: number): T {
    this.sizes.set(blob, { width, height });
    return blob;
  }

  async probe(blob: Blob): Promise<PixelSize | undefined> {
    return this.sizes.get(blob);
  }

  async decode(blob: Blob, maxSide = 0): Promise<Picture | undefined> {
    const size = this.sizes.get(blob);
    return size && this.picture(fitSide(size, maxSide));
  }

  private picture(size: PixelSize): Picture {
    this.held++;
    const encode = async (type: Encoding['type'], quality: number) => {
      const encoding = { ...size, type, quality };
      this.encodings.push(encoding);
      const bytes = new Uint8Array(this.encodedBytes(encoding));
      return this.add(new Blob([bytes], { type }), size.width, size.height);
    };
    return {
      ...size,
      resize: async (width, height) => this.picture({ width, height }),
      encodeJpeg: (quality) => encode('image/jpeg', quality),
      encodePng: () => encode('image/png', 100),
      release: () => {
        this.held--;
      },
    };
  }
}
