import { type Clock, sleep, systemClock, withTimeLimit } from '@/base';
import { type ImageSource, type ImageStore, imageStore } from '@/platform';
import { MediaUrl } from '@/service';

const batchSize = 8;
const decodeLimitMs = 4000;

/** The service's placeholder picture counts as none: a letter face looks better. */
export function isBadAvatar(avatar: string): boolean {
  return !avatar.trim() || avatar.toLowerCase().includes('default_avatar');
}

/** Fetches avatars before they are shown, so that lists and chats open complete. */
export class AvatarCache {
  private readonly queue = new Set<string>();
  private isRunning = false;

  constructor(
    private readonly store: Pick<ImageStore, 'load' | 'peek'>,
    private readonly clock: Clock = systemClock,
    private readonly decode = decodeImage,
  ) {}

  /** Returns at once, however many there are; the avatars follow a few at a time. */
  warmAll(avatars: Iterable<string>): void {
    for (const avatar of avatars) if (!isBadAvatar(avatar)) this.queue.add(avatar);
    if (!this.isRunning) void this.run();
  }

  private async run(): Promise<void> {
    this.isRunning = true;
    // The same picture may have been asked for under several names.
    const warmed = new Set<string>();
    while (this.queue.size > 0) {
      await sleep(this.clock, 0);
      const batch = [...this.queue].slice(0, batchSize);
      for (const avatar of batch) this.queue.delete(avatar);
      const sources = usableSources(batch).filter(({ cacheKey }) => !warmed.has(cacheKey));
      for (const { cacheKey } of sources) warmed.add(cacheKey);
      await Promise.all(sources.map(this.warm));
    }
    this.isRunning = false;
  }

  private readonly warm = async (source: ImageSource): Promise<void> => {
    if (this.store.peek(source)) return;
    const address = await this.store.load(source);
    if (address) await withTimeLimit(this.clock, decodeLimitMs, this.decode(address), undefined);
  };
}

function usableSources(avatars: Iterable<string>): ImageSource[] {
  const sources = new Map<string, ImageSource>();
  for (const avatar of avatars) {
    const source = isBadAvatar(avatar) ? undefined : MediaUrl.provider(avatar);
    if (source) sources.set(source.cacheKey, source);
  }
  return [...sources.values()];
}

/** Whether there is a picture behind the address; it then shows without delay. */
export async function decodeImage(address: string): Promise<boolean> {
  const image = new Image();
  image.src = address;
  return image.decode().then(
    () => true,
    () => false,
  );
}

export const avatarCache = new AvatarCache(imageStore);
