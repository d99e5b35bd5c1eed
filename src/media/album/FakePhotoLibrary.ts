import { type LocalFile, localFile } from '@/platform';
import { albumPageSize, type PhotoAsset, type PhotoLibrary } from './PhotoLibrary';

/** An album of pictures "0", "1", …, of which every tenth is a video of as many seconds. */
export class FakePhotoLibrary implements PhotoLibrary {
  isAllowed = true;
  hasAlbum = true;
  /** Assets that are listed but gone, or can't be read. */
  readonly gone = new Set<string>();
  readonly unreadable = new Set<string>();
  readonly pagesAsked: number[] = [];
  /** "id" or "id original", for every file asked for. */
  readonly filesAsked: string[] = [];
  private readonly assets: PhotoAsset[];

  constructor(count = 121) {
    this.assets = Array.from({ length: count }, (_, index) => {
      const isVideo = index % 10 === 9;
      return { id: `${index}`, isVideo, seconds: isVideo ? index : 0 };
    });
  }

  async requestAccess(): Promise<boolean> {
    return this.isAllowed;
  }

  async count(): Promise<number | undefined> {
    return this.hasAlbum ? this.assets.length : undefined;
  }

  async page(page: number): Promise<readonly PhotoAsset[]> {
    this.pagesAsked.push(page);
    return this.assets.slice(page * albumPageSize, (page + 1) * albumPageSize);
  }

  async find(id: string): Promise<PhotoAsset | undefined> {
    return this.gone.has(id) ? undefined : this.assets.find((asset) => asset.id === id);
  }

  async thumbnail(): Promise<undefined> {
    return undefined;
  }

  peekThumbnail(): undefined {
    return undefined;
  }

  async file(id: string, isOriginal: boolean): Promise<LocalFile | undefined> {
    const asked = isOriginal ? `${id} original` : id;
    this.filesAsked.push(asked);
    return this.unreadable.has(asked) ? undefined : localFile(new Blob([asked]), `${asked}.jpg`);
  }
}
