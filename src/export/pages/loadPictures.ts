import { systemClock, Timer } from '@/base';
import { type ImageSource, imageStore } from '@/platform';
import { MediaUrl } from '@/service';

const atOnce = 6;
const silenceMs = 20_000;

/** The contents of pictures by their media values, without those that can't be had. */
export async function loadPictures(values: readonly string[]): Promise<Map<string, Blob>> {
  const pictures = new Map<string, Blob>();
  const waiting = values.values();
  const work = async () => {
    for (const value of waiting) {
      const source = MediaUrl.provider(value);
      const content = source && (await contentOf(source));
      if (content?.size) pictures.set(value, content);
    }
  };
  await Promise.all(Array.from({ length: atOnce }, work));
  return pictures;
}

/**
 * Waits for as long as anything of any picture arrives: they share the line, and the browser lets some wait until others
 * are there. One that is given up is no longer fetched.
 */
async function contentOf(source: ImageSource): Promise<Blob | undefined> {
  const startedAtMs = systemClock.now();
  const timer = new Timer(systemClock);
  const late = new AbortController();
  const isSilent = new Promise<undefined>((resolve) => {
    const listen = () => {
      const leftMs = Math.max(startedAtMs, imageStore.heardAtMs) + silenceMs - systemClock.now();
      if (leftMs > 0) return timer.start(leftMs, listen);
      late.abort();
      resolve(undefined);
    };
    listen();
  });
  try {
    return await Promise.race([imageStore.file(source, late.signal), isSilent]);
  } finally {
    timer.cancel();
  }
}
