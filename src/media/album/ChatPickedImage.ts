import type { LocalFile, PixelSize } from '@/platform';
import type { ChatImageEditDocument } from '../editor/ChatImageEditDocument';
import type { PhotoAsset } from './PhotoLibrary';

/** A picture or video chosen for sending. What is sent is the edited file if there is one. */
export interface ChatPickedImage {
  readonly assetId: string;
  /** The readable file; none until `materializeLocalFile` has fetched it. */
  readonly file?: LocalFile;
  readonly editedFile?: LocalFile;
  /** What the editor goes on from. */
  readonly editDocument?: ChatImageEditDocument;
  /** Send it as it was taken, beside the smaller copy. */
  readonly original: boolean;
  readonly isVideo: boolean;
  readonly seconds: number;
  /** Of a video, where it is known beforehand. */
  readonly size?: PixelSize;
}

/** In the order in which the items were chosen, by asset id. */
export type Selection = ReadonlyMap<string, ChatPickedImage>;

export function pickedFrom({ id, isVideo, seconds, size }: PhotoAsset): ChatPickedImage {
  return { assetId: id, original: false, isVideo, seconds, ...(size && { size }) };
}

/** Whether the item may go as it was taken: videos always do, and what was edited must not show again. */
export function hasOriginal({ isVideo, editedFile }: ChatPickedImage): boolean {
  return !isVideo && !editedFile;
}
