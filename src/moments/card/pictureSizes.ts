import { decodeJson, isMap, type JsonMap } from '@/base';
import { type ImageSource, imageStore, type PixelSize, type Preferences, preferences } from '@/platform';
import { MediaUrl } from '@/service';
import { picturesOf } from '../model/readMoment';

const storedAt = 'moment_picture_sizes_v1';
const mostKept = 400;

/**
 * How large the pictures are that stand alone in their moment. It decides how high the moment is, so the device keeps
 * it: a list whose pictures are still loading is laid out as it will stay.
 */
class PictureSizes {
  private readonly sizes = new Map<string, PixelSize>();
  private isRead = false;

  constructor(
    private readonly preferences: Preferences,
    private readonly read: (source: ImageSource) => Promise<PixelSize | undefined>,
  ) {}

  peek(url: string): PixelSize | undefined {
    this.readStored();
    const source = MediaUrl.provider(url);
    return source && this.sizes.get(source.cacheKey);
  }

  /** None when there is no such picture. Never fails. */
  async measure(url: string): Promise<PixelSize | undefined> {
    const known = this.peek(url);
    const source = MediaUrl.provider(url);
    if (known || !source) return known;
    const size = await this.read(source).catch(() => undefined);
    if (!size || this.sizes.has(source.cacheKey)) return size;
    this.sizes.set(source.cacheKey, size);
    if (this.sizes.size > mostKept) this.sizes.delete(this.sizes.keys().next().value!);
    void this.preferences.set(storedAt, JSON.stringify(Object.fromEntries(this.sizes))).catch(() => {});
    return size;
  }

  async measureAll(moments: readonly JsonMap[]): Promise<void> {
    const alone = moments.map(picturesOf).filter(({ length }) => length === 1);
    await Promise.all(alone.map(([url]) => this.measure(url!)));
  }

  private readStored(): void {
    if (this.isRead) return;
    this.isRead = true;
    try {
      const stored = decodeJson(this.preferences.getString(storedAt) ?? '{}');
      for (const [key, size] of Object.entries(isMap(stored) ? stored : {})) {
        if (!isMap(size)) continue;
        const { width, height } = size;
        if (typeof width === 'number' && typeof height === 'number') this.sizes.set(key, { width, height });
      }
    } catch {
      // Damaged: the pictures are measured anew.
    }
  }
}

export const pictureSizes = new PictureSizes(preferences, async (source) => {
  const address = await imageStore.load(source);
  if (!address) return undefined;
  const picture = new Image();
  return new Promise((resolve) => {
    picture.onload = () => resolve({ width: picture.naturalWidth, height: picture.naturalHeight });
    picture.onerror = () => resolve(undefined);
    picture.src = address;
  });
});
