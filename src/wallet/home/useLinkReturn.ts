import { useEffect, useEffectEvent } from 'react';
import { imClient } from '@/session';

/** Calls back each time the service is in reach again: what couldn't be loaded before can be now. */
export function useLinkReturn(onReturn: () => void): void {
  const tell = useEffectEvent(onReturn);
  useEffect(() => {
    let wasUp = imClient.isUp;
    return imClient.subscribe(() => {
      const isBack = imClient.isUp && !wasUp;
      wasUp = imClient.isUp;
      if (isBack) tell();
    });
  }, []);
}
