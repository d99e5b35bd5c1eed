/*
 * Flattens the moments' image lists into resolved addresses; empty ones go before the cut to four,
 * so they take no place.
 */
import type { JsonMap } from '@/base';
import { MediaUrl } from '@/service';

/** The first four pictures of some moments. */
export function momentPreviewUrls(moments: readonly JsonMap[]): string[] {
  return moments
    .flatMap(({ images }) => (Array.isArray(images) ? images : []))
    .map((image) => MediaUrl.resolve(typeof image === 'string' ? image : ''))
    .filter(Boolean)
    .slice(0, 4);
}
