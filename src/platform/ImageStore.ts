import { debugLog } from '@/base';

/** Where a picture comes from. */
export interface ImageSource {
  url: string;
  /** Under which the device keeps it: the same for every address of one file, never shared between hosts. */
  cacheKey: string;
}

const maxShown = 280;
const maxShownBytes = 96 * 1024 * 1024;
const maxStored = 3000;
/** Stands with the key of a stored picture: all keys are read in one go, the pictures one by one. */
const sizeHeader = 'x-size';

/**
 * Pictures from the network, kept on the device so that they show again offline. A file on the service never
 * changes under its address, so a stored picture is not asked for again.
 */
export class ImageStore {
  /** Hears the cache key of each picture that comes into memory. */
  onArrival: (cacheKey: string) => void = () => {};
  private readonly shown = new Map<string, { address: string; content: Blob }>();
  private readonly loading = new Map<string, Promise<string | undefined>>();
  private shownBytes = 0;
  /** When anything of any picture has last arrived. */
  heardAtMs = 0;
  private cache?: Promise<Cache | undefined>;

  /** An address for `<img>` when the picture is in memory. */
  peek({ cacheKey }: ImageSource): string | undefined {
    const picture = this.shown.get(cacheKey);
    if (!picture) return undefined;
    this.shown.delete(cacheKey);
    this.shown.set(cacheKey, picture);
    return picture.address;
  }

  /** An address for `<img>`, or none when there is no such picture. Never fails. */
  load(source: ImageSource): Promise<string | undefined> {
    const address = this.peek(source);
    if (address) return Promise.resolve(address);
    let loading = this.loading.get(source.cacheKey);
    if (!loading) {
      loading = this.open(source).finally(() => this.loading.delete(source.cacheKey));
      this.loading.set(source.cacheKey, loading);
    }
    return loading;
  }

  /** The picture's content, or none when it can't be had. Never fails. */
  async file(source: ImageSource, signal?: AbortSignal): Promise<Blob | undefined> {
    // Asked for twice, it would come at half the speed.
    await this.loading.get(source.cacheKey);
    const shown = this.shown.get(source.cacheKey);
    return (
      shown?.content ??
      (await this.stored(source)) ??
      (await this.fetched(source, { signal }).catch(() => undefined))
    );
  }

  /** Fetches the picture anew, in place of what the device has. Fails when it can't be had. */
  async refresh(source: ImageSource): Promise<Blob> {
    const blob = await this.fetched(source, { cache: 'reload' }).catch(() => {
      throw new Error('网络异常');
    });
    if (!blob) throw new Error('图片不存在');
    this.forget(source.cacheKey);
    this.show(source, blob);
    return blob;
  }

  /** Takes in a picture that the device has itself, as after uploading it. */
  keep(source: ImageSource, content: Blob): void {
    if (!this.shown.has(source.cacheKey)) this.show(source, content);
    this.put(source, content);
  }

  /** How much the device keeps, in bytes. */
  async storedBytes(): Promise<number> {
    const cache = await this.openCache();
    const keys = (await cache?.keys()) ?? [];
    const sizes = await Promise.all(
      keys.map((key) => Number(key.headers.get(sizeHeader)) || sizeOf(cache!, key)),
    );
    return sizes.reduce((sum, size) => sum + size, 0);
  }

  /** Takes all pictures off the device. Those on screen stay there. */
  async clearStored(): Promise<void> {
    const cache = await this.openCache();
    await Promise.all(((await cache?.keys()) ?? []).map((key) => cache!.delete(key)));
  }

  private async open(source: ImageSource): Promise<string | undefined> {
    let blob = await this.stored(source);
    try {
      blob ??= await this.fetched(source);
    } catch {
      // Another host may let its pictures be shown but not read; offline, the element finds that out by itself.
      return source.url;
    }
    return blob && this.show(source, blob);
  }

  private show({ cacheKey }: ImageSource, blob: Blob): string {
    const address = URL.createObjectURL(blob);
    this.shown.set(cacheKey, { address, content: blob });
    this.shownBytes += blob.size;
    this.dropOldest();
    this.onArrival(cacheKey);
    return address;
  }

  private dropOldest(): void {
    for (const key of this.shown.keys()) {
      if (this.shown.size <= maxShown && this.shownBytes <= maxShownBytes) break;
      // The newest one is about to be shown, however large.
      if (this.shown.size === 1) break;
      this.forget(key);
    }
  }

  private forget(key: string): void {
    const picture = this.shown.get(key);
    if (!picture) return;
    this.shown.delete(key);
    this.shownBytes -= picture.content.size;
    URL.revokeObjectURL(picture.address);
  }

  private async stored({ cacheKey }: ImageSource): Promise<Blob | undefined> {
    try {
      const reply = await (await this.openCache())?.match(storedAddress(cacheKey));
      return await reply?.blob();
    } catch {
      return undefined;
    }
  }

  private put({ cacheKey }: ImageSource, content: Blob): void {
    const headers = { [sizeHeader]: String(content.size) };
    this.openCache()
      .then((cache) => cache?.put(new Request(storedAddress(cacheKey), { headers }), new Response(content)))
      .catch((error) => debugLog('[images]', 'not stored:', error));
  }

  private async fetched(
    source: ImageSource,
    options: Pick<RequestInit, 'cache' | 'signal'> = {},
  ): Promise<Blob | undefined> {
    const reply = await fetch(source.url, { referrerPolicy: 'no-referrer', ...options });
    const type = reply.headers.get('content-type') ?? '';
    // Some hosts answer "not found" with a page and status 200.
    if (!reply.ok || /^text\/|json/.test(type)) return undefined;
    const heard = new TransformStream<Uint8Array, Uint8Array>({
      transform: (piece, body) => {
        this.heardAtMs = Date.now();
        body.enqueue(piece);
      },
    });
    const blob = await new Response(reply.body?.pipeThrough(heard), reply).blob();
    this.put(source, blob);
    return blob;
  }

  private openCache(): Promise<Cache | undefined> {
    this.cache ??= openTrimmed().catch((error) => {
      debugLog('[images]', 'memory only:', error);
      return undefined;
    });
    return this.cache;
  }
}

/** The cache takes addresses only, so that a key becomes one that no server answers. */
function storedAddress(cacheKey: string): string {
  return `https://images.invalid/${encodeURIComponent(cacheKey)}`;
}

/** Of a picture that was stored without its size. */
async function sizeOf(cache: Cache, key: Request): Promise<number> {
  const reply = await cache.match(key);
  return Number(reply?.headers.get('content-length')) || ((await reply?.blob())?.size ?? 0);
}

async function openTrimmed(): Promise<Cache | undefined> {
  // Missing on pages served without encryption.
  if (!globalThis.caches) return undefined;
  const cache = await caches.open('vemo-images');
  const keys = await cache.keys();
  await Promise.all(keys.slice(0, -maxStored).map((key) => cache.delete(key)));
  return cache;
}

export const imageStore = new ImageStore();
