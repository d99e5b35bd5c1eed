import { errorText, longToastMs, PageState, type Toast } from '@/base';

interface Parts {
  /** The pictures that the device keeps. */
  pictures: { storedBytes(): Promise<number>; clearStored(): Promise<void> };
  /** Files that nobody needs any more. */
  leftovers: {
    find(): Promise<string[]>;
    sizeOf(key: string): Promise<number>;
    remove(key: string): Promise<void>;
  };
  toast: Toast;
}

interface Sizes {
  isLoading: boolean;
  isBusy: boolean;
  /** Everything that may be thrown away. */
  cacheBytes: number;
  temporaryBytes: number;
}

/** Measures what may be thrown away, and throws it away. Chats, sessions and settings are none of it. */
export class StorageCleanup extends PageState<Sizes> {
  constructor(private readonly parts: Parts) {
    super({ isLoading: true, isBusy: false, cacheBytes: 0, temporaryBytes: 0 });
  }

  override enter(): void {
    super.enter();
    void this.measure();
  }

  async clearCache(): Promise<void> {
    await this.clear(async () => {
      await this.parts.pictures.clearStored();
      return '已清理图片缓存';
    });
  }

  async clearTemporary(): Promise<void> {
    const { leftovers } = this.parts;
    await this.clear(async () => {
      let count = 0;
      for (const key of await leftovers.find()) {
        await leftovers.remove(key).then(
          () => count++,
          () => {},
        );
      }
      return `已清理 ${count} 个临时文件`;
    });
  }

  private async clear(work: () => Promise<string>): Promise<void> {
    if (this.state.isBusy) return;
    this.update({ isBusy: true });
    try {
      const message = await work();
      if (this.isShown) this.parts.toast(message, longToastMs);
      await this.measure();
    } catch (error) {
      if (this.isShown) this.parts.toast(`清理失败: ${errorText(error)}`, longToastMs);
    }
    this.update({ isBusy: false });
  }

  /** What can't be measured counts nothing. */
  private async measure(): Promise<void> {
    const { pictures, leftovers } = this.parts;
    this.update({ isLoading: true });
    const pictureBytes = await pictures.storedBytes().catch(() => 0);
    let temporaryBytes = 0;
    for (const key of await leftovers.find().catch(() => []))
      temporaryBytes += await leftovers.sizeOf(key).catch(() => 0);
    this.update({ isLoading: false, cacheBytes: pictureBytes + temporaryBytes, temporaryBytes });
  }
}

export function sizeText(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`;
  return bytes < 1024 * 1024 ? `${(bytes / 1024).toFixed(1)} KB` : `${(bytes / 1024 / 1024).toFixed(1)} MB`;
}
