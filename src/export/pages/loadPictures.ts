import { systemClock, withTimeLimit } from '@/base';
import { imageStore } from '@/platform';
import { MediaUrl } from '@/service';

const atOnce = 6;
const patienceMs = 20_000;

/** The contents of pictures by their media values, without those that can't be had. */
export async function loadPictures(values: readonly string[]): Promise<Map<string, Blob>> {
  const pictures = new Map<string, Blob>();
  const waiting = values.values();
  const work = async () => {
    for (const value of waiting) {
      const source = MediaUrl.provider(value);
      const picture = source && withTimeLimit(systemClock, patienceMs, imageStore.file(source), undefined);
      const content = await picture;
      if (content?.size) pictures.set(value, content);
    }
  };
  await Promise.all(Array.from({ length: atOnce }, work));
  return pictures;
}
