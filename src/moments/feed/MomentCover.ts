/*
 * Holds the address of the user's cover between the device, the service and the screen. Whatever
 * address is fetched or set passes through take, which shows and stores it, unless the session has
 * changed since this object was made. The user's own changes run inside work, which drops a second
 * one while the first is under way and turns an error into a toast.
 */
import { errorText, PageState, textOf } from '@/base';
import type { LocalFile } from '@/platform';
import type { ImApiService } from '@/service';
import { sessionEpoch } from '@/session';
import type { DiscoverFeedCache } from './DiscoverFeedCache';

interface CoverState {
  /** Empty for the default cover. */
  url: string;
  isBusy: boolean;
}

interface CoverParts {
  api: Pick<ImApiService, 'getMomentCover' | 'setMomentCover' | 'uploadImage'>;
  cache: Pick<DiscoverFeedCache, 'ensureCurrentUserLoaded' | 'loadCoverSync' | 'saveCover'>;
  toast: (text: string) => void;
}

/** The picture over the user's feed. */
export class MomentCover extends PageState<CoverState> {
  private readonly epoch = sessionEpoch();

  constructor(private readonly parts: CoverParts) {
    super({ url: parts.cache.loadCoverSync(), isBusy: false });
  }

  async start(): Promise<void> {
    await this.parts.cache.ensureCurrentUserLoaded();
    // The constructor may have read the cache before this user was loaded, so an empty address is
    // read once more.
    if (this.isCurrent && !this.state.url) this.update({ url: this.parts.cache.loadCoverSync() });
    await this.refresh();
  }

  async refresh(): Promise<void> {
    try {
      this.take(await this.parts.api.getMomentCover());
    } catch {
      // The old one stays.
    }
  }

  /** Back to the default one. */
  clear(): Promise<void> {
    return this.work(async () => {
      await this.parts.api.setMomentCover('');
      this.take('');
    });
  }

  change(picture: LocalFile): Promise<void> {
    return this.work(async () => {
      const { url, path } = await this.parts.api.uploadImage(picture);
      const address = textOf(url ?? path);
      if (!address) throw new Error('上传失败');
      // The upload may outlast the session; going on would set the picture in the next one.
      if (!this.isCurrent) return;
      // An empty answer falls back to the address that was sent.
      this.take((await this.parts.api.setMomentCover(address)) || address);
      this.tell('封面已更新');
    });
  }

  private async work(change: () => Promise<void>): Promise<void> {
    if (this.state.isBusy) return;
    this.update({ isBusy: true });
    try {
      await change();
    } catch (error) {
      this.tell(errorText(error));
    } finally {
      this.update({ isBusy: false });
    }
  }

  private take(url: string): void {
    if (!this.isCurrent) return;
    this.update({ url });
    void this.parts.cache.saveCover(url);
  }

  private tell(text: string): void {
    if (this.isCurrent) this.parts.toast(text);
  }

  private get isCurrent(): boolean {
    return this.epoch === sessionEpoch();
  }
}
