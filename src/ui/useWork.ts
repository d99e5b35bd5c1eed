import { useEffect, useRef, useState } from 'react';
import { errorText, longToastMs } from '@/base';
import { VemoToast } from './VemoToast';

type Run = (work: () => Promise<unknown>, describe?: (error: unknown) => string) => Promise<void>;

/** Whether a change of the page around it is under way, and what starts one. A failure is shown to the user. */
export function useWork(): [isBusy: boolean, run: Run] {
  const [isBusy, setBusy] = useState(false);
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  const run: Run = async (work, describe = errorText) => {
    setBusy(true);
    try {
      await work();
    } catch (error) {
      if (isShown.current) VemoToast.show(describe(error), longToastMs);
    }
    setBusy(false);
  };
  return [isBusy, run];
}
