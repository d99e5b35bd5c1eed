import type { LocalFile, PixelSize } from '@/platform';
import type { SmallPicture } from '../smallPicture';

export interface PhotoAsset {
  readonly id: string;
  readonly isVideo: boolean;
  /** Whole seconds of a video; 0 for a picture. */
  readonly seconds: number;
  /** Of a video, where it is known beforehand. */
  readonly size?: PixelSize;
}

/** How many assets come at a time. */
export const albumPageSize = 120;
/** Enough for the grid, and for a bubble while the picture is on its way. */
export const thumbnailSide = 640;

/** The album of all pictures and videos that the device lets the app see. */
export interface PhotoLibrary {
  /**
   * Only where the app can't list the device's pictures itself: lets the user choose some, which join the album. Gives
   * their ids; none when the user leaves without. Works inside a tap only.
   */
  choose?(isNewAlbum: boolean): Promise<readonly string[]>;
  /** Asks the user when need be. */
  requestAccess(): Promise<boolean>;
  /** None when there is no album. */
  count(): Promise<number | undefined>;
  /** Pages count from 0. */
  page(page: number): Promise<readonly PhotoAsset[]>;
  find(id: string): Promise<PhotoAsset | undefined>;
  /**
   * A small picture, also of a video; none when there is none to be had. Never fails. It may take long, so nothing but
   * showing it waits for it, and the signal tells when it is shown no more.
   */
  thumbnail(id: string, signal: AbortSignal): Promise<SmallPicture | undefined>;
  /** The thumbnail if it has been made already. */
  peekThumbnail(id: string): SmallPicture | undefined;
  /** The original is the picture as it was taken. None when it can't be had. */
  file(id: string, isOriginal: boolean): Promise<LocalFile | undefined>;
}
