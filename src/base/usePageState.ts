import { useEffect, useState } from 'react';

/** Makes the state of the page around it, for as long as that is shown. */
export function usePageState<State extends { enter(): void; leave(): void }>(create: () => State): State {
  const [state] = useState(create);
  useEffect(() => {
    state.enter();
    return () => state.leave();
  }, [state]);
  return state;
}
