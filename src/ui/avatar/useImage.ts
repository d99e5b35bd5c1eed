import { type RefObject, useEffect, useState } from 'react';
import { imageStore } from '@/platform';
import { MediaUrl } from '@/service';
import { decodeImage } from './AvatarCache';
import { brokenPictures } from './brokenPictures';

interface LoadedImage {
  /** For `<img>`. While another picture loads it is still the old one's. */
  address: string | undefined;
  state: 'loading' | 'ready' | 'failed';
  /** Tell it when the element can't show the address. */
  onError: () => void;
}

/**
 * The picture behind a media value, from the device when it has been seen before. One that can't be loaded tries again
 * later, also when `box`, the element that it is shown in, comes into sight anew.
 */
export function useImage(value: string, box?: RefObject<Element | null>): LoadedImage {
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
  const isBroken = source !== undefined && isSettled && !known;

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the source.
  useEffect(() => {
    if (!isBroken) return;
    const retry = async () => {
      const address = await imageStore.load(source);
      // What stands in the picture's place goes only when there is something to see.
      if (address && (await decodeImage(address)))
        setLast((was) => (was.key === key && !was.address ? { key, address } : was));
    };
    return brokenPictures.add(key, retry, box?.current);
  }, [isBroken, key]);

  return {
    address: source && (known ?? (isSettled ? undefined : last.address)),
    state: known ? 'ready' : isSettled ? 'failed' : 'loading',
    onError: () => setLast({ key }),
  };
}
