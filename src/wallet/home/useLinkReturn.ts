import { useEffect, useEffectEvent } from 'react';
import { lifecycle } from '@/platform';
import { imClient } from '@/session';

/** Calls back when the service may be in reach again: what couldn't be loaded before can be now. */
export function useLinkReturn(onReturn: () => void): void {
  const tell = useEffectEvent(onReturn);
  useEffect(() => {
    let wasUp = imClient.isUp;
    const stopLink = imClient.subscribe(() => {
      const isBack = imClient.isUp && !wasUp;
      wasUp = imClient.isUp;
      if (isBack) tell();
    });
    // A short loss of the network may leave the link standing.
    const stopNetwork = lifecycle.onOnlineChange((isOnline) => isOnline && tell());
    return () => {
      stopLink();
      stopNetwork();
    };
  }, []);
}
