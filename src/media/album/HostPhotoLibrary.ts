/*
 * Answers the PhotoLibrary calls by messages to the native shell over one channel. Files don't
 * travel in the messages: the shell replies with a URL, which is then fetched into a LocalFile.
 * Thumbnails take the same way but pass through a Thumbnails queue, which limits and caches them.
 */
import { type HostBridge, type ImageCodec, type LocalFile, localFile } from '@/platform';
import type { SmallPicture } from '../smallPicture';
import { albumPageSize, type PhotoAsset, type PhotoLibrary, thumbnailSide } from './PhotoLibrary';
import { Thumbnails } from './Thumbnails';

const channel = 'host/photos';

/** The device's own album, through a native shell. */
export class HostPhotoLibrary implements PhotoLibrary {
  /**
   * Runs later, when a thumbnail's turn comes, so host and codec are set by then. Without a URL, a
   * readable reply or a size from the codec there is no thumbnail.
   */
  private readonly thumbnails = new Thumbnails(async (id) => {
    const url = await this.host.invoke(channel, 'thumbnail', { id, side: thumbnailSide });
    const file = url ? await fetched(url, 'preview.jpg') : undefined;
    const size = file && (await this.codec.probe(file.blob));
    return size && { ...file, ...size };
  });

  constructor(
    private readonly host: HostBridge,
    private readonly codec: ImageCodec,
  ) {}

  requestAccess(): Promise<boolean> {
    return this.host.invoke(channel, 'requestAccess', undefined);
  }

  async count(): Promise<number | undefined> {
    // A null from the shell becomes undefined, the one value that AlbumStore.load takes for a
    // missing album.
    return (await this.host.invoke(channel, 'count', undefined)) ?? undefined;
  }

  page(page: number): Promise<readonly PhotoAsset[]> {
    return this.host.invoke(channel, 'page', { page, size: albumPageSize });
  }

  async find(id: string): Promise<PhotoAsset | undefined> {
    return (await this.host.invoke(channel, 'find', { id })) ?? undefined;
  }

  thumbnail(id: string, signal: AbortSignal): Promise<SmallPicture | undefined> {
    return this.thumbnails.get(id, signal);
  }

  peekThumbnail(id: string): SmallPicture | undefined {
    return this.thumbnails.peek(id);
  }

  async file(id: string, isOriginal: boolean): Promise<LocalFile | undefined> {
    const file = await this.host.invoke(channel, 'file', { id, isOriginal });
    return file ? fetched(file.url, file.name) : undefined;
  }
}

/**
 * An error status gives undefined, but a failed connection rejects. Thumbnails catches that for
 * small pictures; for file() it reaches the caller.
 */
async function fetched(url: string, name: string): Promise<LocalFile | undefined> {
  const reply = await fetch(url);
  return reply.ok ? localFile(await reply.blob(), name) : undefined;
}
