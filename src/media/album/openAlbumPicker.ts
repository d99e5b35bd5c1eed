import { nav } from '@/nav';
import { photoLibrary } from '../media';
import type { ChatPickedImage } from './ChatPickedImage';

/**
 * Lets the user choose up to `limit` pictures and videos, in their order. Nothing when they leave without. To be
 * called within a tap: where the device's album can't be listed, the browser's own picker opens first.
 */
export async function openAlbumPicker(limit: number): Promise<readonly ChatPickedImage[] | undefined> {
  const chosen = await photoLibrary.choose?.(true);
  if (chosen?.length === 0) return undefined;
  const picked = await nav.open('album-picker', { limit, chosen: chosen ?? [] });
  return picked as readonly ChatPickedImage[] | undefined;
}
