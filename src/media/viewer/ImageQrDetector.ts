import { debugLog } from '@/base';
import { codeReader } from '@/codes';
import { imageStore } from '@/platform';
import { MediaUrl } from '@/service';

interface DetectorParts {
  /** The picture's content, or none when it can't be had. */
  load(url: string): Promise<Blob | undefined>;
  read(picture: Blob): Promise<string[]>;
}

/** Looks for codes in pictures, and remembers what it found, or that there is none. */
export class ImageQrDetector {
  private readonly cache = new Map<string, Promise<string>>();

  constructor(private readonly parts: DetectorParts) {}

  /** The text of the picture's first code; empty without one. Never fails. */
  detectFromUrl(address: string): Promise<string> {
    const url = address.trim();
    if (!url) return Promise.resolve('');
    let answer = this.cache.get(url);
    if (!answer) {
      answer = this.detect(url).catch((error) => {
        debugLog('[codes]', 'not read:', error);
        this.clearCache(url);
        return '';
      });
      this.cache.set(url, answer);
    }
    return answer;
  }

  /** Forgets one picture's answer, or all of them. */
  clearCache(url = ''): void {
    if (url.trim()) this.cache.delete(url.trim());
    else this.cache.clear();
  }

  private async detect(url: string): Promise<string> {
    const picture = await this.parts.load(url);
    if (!picture) throw new Error('the picture could not be loaded');
    const texts = await this.parts.read(picture);
    return texts.map((text) => text.trim()).find(Boolean) ?? '';
  }
}

export const imageQrDetector = new ImageQrDetector({
  async load(url) {
    const source = MediaUrl.provider(url);
    return source && imageStore.file(source);
  },
  read: (picture) => codeReader.read(picture),
});
