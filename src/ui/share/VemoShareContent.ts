import type { LocalFile } from '@/platform';
import { type ChatMessage, MediaUrl } from '@/service';

/** What a page hands to the share sheet. */
export interface VemoShareContent {
  /** The main picture. */
  imageUrl?: string;
  /** All pictures, such as a moment's. */
  imageUrls?: readonly string[];
  /** A picture that is on the device already. */
  imageFile?: LocalFile;
  /** A file that goes to other apps as it is. */
  file?: LocalFile;
  text?: string;
  /** The name under which a picture is shared or saved. */
  fileName?: string;
  /** The message that the picture belongs to. */
  message?: ChatMessage;
  /** Where the picture came from, and so no target to send it to. */
  conversationId?: string;
  /** The page's own way of sending into chats. */
  onShareInApp?: () => Promise<void>;
}

/** The addresses of all pictures, each once. */
export function allImageUrls({ imageUrls = [], imageUrl }: VemoShareContent): string[] {
  const urls = [...imageUrls, imageUrl].map((url) => MediaUrl.resolve(url).trim());
  return [...new Set(urls.filter(Boolean))];
}

export function hasImage(content: VemoShareContent): boolean {
  return Boolean(content.imageFile || content.imageUrl?.trim() || allImageUrls(content).length > 0);
}

const cardLine = /^(?:【澜朵圈|来自 澜朵|https?:\/\/|📍)/;

/** The person's own words: without the header, links and place that a share text carries. */
export function momentTextOf(text = ''): string {
  return text
    .trim()
    .split('\n')
    .filter((line) => line.trim() && !cardLine.test(line.trim()))
    .join('\n')
    .trim();
}
