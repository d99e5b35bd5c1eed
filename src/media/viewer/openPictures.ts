import { sleep, systemClock } from '@/base';
import { nav } from '@/nav';
import { type ChatMessage, MediaUrl } from '@/service';

interface PicturesToOpen {
  /** Media values in the order of the pages. */
  urls: readonly string[];
  initialIndex?: number;
  /** The messages of the pictures, one for each. */
  imageMessages?: readonly ChatMessage[];
  /** The conversation's pictures and videos, for the gallery. */
  chatMediaMessages?: readonly ChatMessage[];
  /** Where the pictures come from, and so no target to forward them to. */
  excludeConversationId?: string;
}

/** Opens the full-screen viewer. Ends when it has closed; opens nothing when there is no picture. */
export async function openPictures(options: PicturesToOpen): Promise<void> {
  const { urls, initialIndex = 0, imageMessages = [], ...rest } = options;
  const pages = urls.map((url, index) => ({ url, message: imageMessages[index] }));
  const shown = pages.filter(({ url }) => url.trim());
  if (shown.length === 0) return;
  const isStillWanted = nav.watchTop();
  const goOn = await nav.open('image-viewer', {
    ...rest,
    pictures: shown.map(({ url, message }) => ({ url: MediaUrl.resolve(url), message })),
    // Left out pictures move those behind them forward.
    start: pages.slice(0, Math.max(0, initialIndex)).filter(({ url }) => url.trim()).length,
  });
  if (!goOn) return;
  // The viewer has to be out of sight first.
  await sleep(systemClock, 120);
  if (isStillWanted()) await goOn();
}
