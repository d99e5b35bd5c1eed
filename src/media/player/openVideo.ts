import { nav } from '@/nav';
import { MediaUrl } from '@/service';

interface VideoToOpen {
  /** Media values. */
  url: string;
  cover?: string;
  title?: string;
}

/** Plays a video on a page of its own. Ends when that has closed; opens nothing without an address. */
export async function openVideo({ url, cover, title }: VideoToOpen): Promise<void> {
  const address = MediaUrl.resolve(url);
  if (address) await nav.open('video-player', { url: address, cover: MediaUrl.resolve(cover), title });
}
