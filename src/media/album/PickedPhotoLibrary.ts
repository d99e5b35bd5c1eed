/*
 * Keeps an album in memory, made of the files the user picks. Each choose() puts its files in
 * front and at once starts finding out whether they are videos and how long. Pages, lookups and
 * thumbnails wait for those facts, while file() hands out the picked file directly. Nothing is
 * stored, so the album lasts as long as this object.
 */
import { type FilePicker, type ImageCodec, type LocalFile, type VideoReader, wholeSeconds } from '@/platform';
import { type SmallPicture, smallPicture, smallVideoPicture } from '../smallPicture';
import { albumPageSize, type PhotoAsset, type PhotoLibrary, thumbnailSide } from './PhotoLibrary';
import { Thumbnails } from './Thumbnails';

/**
 * Decides only for files whose blob has no type, such as "clip.MOV" with an empty one.
 */
const videoNames = /\.(mp4|m4v|mov|webm|3gp|mkv|avi)$/i;

interface PickedFile {
  file: LocalFile;
  /**
   * A promise, so that choose() can return the ids before any video has been read.
   */
  asset: Promise<PhotoAsset>;
}

/** A browser shows a page no albums, so here the album is what the user has chosen in the browser's own picker. */
export class PickedPhotoLibrary implements PhotoLibrary {
  private picked = new Map<string, PickedFile>();
  private readonly thumbnails = new Thumbnails((id) => this.makeThumbnail(id));

  constructor(
    private readonly picker: FilePicker,
    private readonly codec: ImageCodec,
    private readonly videos: VideoReader,
  ) {}

  async choose(isNewAlbum: boolean): Promise<readonly string[]> {
    // Comes before any other waiting, because browsers open a file picker only shortly after a
    // tap.
    const files = await this.picker.pickFiles({ accept: 'image/*,video/*', multiple: true });
    const added = files.map((file) => [file.id, { file, asset: this.assetOf(file) }] as const);
    // An empty choice leaves the album as it was, even when a new one was asked for. New files go
    // first, which shifts the pages, so AlbumStore.choose loads from page 0 again.
    if (added.length > 0) this.picked = new Map([...added, ...(isNewAlbum ? [] : this.picked)]);
    return added.map(([id]) => id);
  }

  async requestAccess(): Promise<boolean> {
    return true;
  }

  async count(): Promise<number> {
    // An empty album counts 0 and not undefined, so the grid appears with its tile for adding
    // instead of an error.
    return this.picked.size;
  }

  page(page: number): Promise<readonly PhotoAsset[]> {
    const shown = [...this.picked.values()].slice(page * albumPageSize, (page + 1) * albumPageSize);
    // A page is ready when its slowest video has been read.
    return Promise.all(shown.map(({ asset }) => asset));
  }

  async find(id: string): Promise<PhotoAsset | undefined> {
    return this.picked.get(id)?.asset;
  }

  thumbnail(id: string, signal: AbortSignal): Promise<SmallPicture | undefined> {
    return this.thumbnails.get(id, signal);
  }

  peekThumbnail(id: string): SmallPicture | undefined {
    return this.thumbnails.peek(id);
  }

  /**
   * There is one file per asset, so the wish for an original makes no difference.
   */
  async file(id: string): Promise<LocalFile | undefined> {
    return this.picked.get(id)?.file;
  }

  private async assetOf({ id, name, blob }: LocalFile): Promise<PhotoAsset> {
    const isVideo = blob.type ? blob.type.startsWith('video/') : videoNames.test(name);
    if (!isVideo) return { id, isVideo, seconds: 0 };
    // A video that can't be read still joins the album, with 0 seconds and no size. A rejection
    // here would fail the whole page.
    const facts = await this.videos.read(blob).catch(() => undefined);
    if (!facts) return { id, isVideo, seconds: 0 };
    const { durationMs, width, height } = facts;
    // The comparison also turns a NaN duration into 0.
    return { id, isVideo, seconds: durationMs > 0 ? wholeSeconds(durationMs) : 0, size: { width, height } };
  }

  private async makeThumbnail(id: string): Promise<SmallPicture | undefined> {
    const picked = this.picked.get(id);
    if (!picked) return undefined;
    const { blob } = picked.file;
    // Waits for the facts about the file, since a video needs a frame taken from it and a picture
    // only needs scaling down.
    return (await picked.asset).isVideo
      ? smallVideoPicture(this.videos, blob, thumbnailSide)
      : smallPicture(this.codec, blob, thumbnailSide);
  }
}
