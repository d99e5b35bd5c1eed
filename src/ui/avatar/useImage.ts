import { useEffect, useState } from 'react';
import { imageStore } from '@/platform';
import { MediaUrl } from '@/service';

interface LoadedImage {
  /** For `<img>`. While another picture loads it is still the old one's. */
  address: string | undefined;
  state: 'loading' | 'ready' | 'failed';
  /** Tell it when the element can't show the address. */
  onError: () => void;
}

/** The picture behind a media value, from the device when it has been seen before. */
export function useImage(value: string): LoadedImage {
  const source = MediaUrl.provider(value);
  const key = source?.cacheKey;
  // One that shows from the start isn't asked for again: its answer would draw it a second time.
  const [last, setLast] = useState<{ key?: string; address?: string }>(() => {
    const address = source && imageStore.peek(source);
    return address ? { key, address } : {};
  });

  // A picture in memory shows with the first paint, so that lists don't flicker.
  const known = last.key === key ? last.address : source && imageStore.peek(source);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the source.
  useEffect(() => {
    if (!source || (last.key === key && last.address)) return;
    let isWanted = true;
    imageStore.load(source).then((address) => {
      if (isWanted) setLast((was) => (was.key === key && was.address === address ? was : { key, address }));
    });
    return () => {
      isWanted = false;
    };
  }, [key]);

  const isSettled = !source || last.key === key;
  return {
    address: source && (known ?? (isSettled ? undefined : last.address)),
    state: known ? 'ready' : isSettled ? 'failed' : 'loading',
    onError: () => setLast({ key }),
  };
}
