import { type ReactNode, useLayoutEffect } from 'react';
import { secureScreen } from '@/platform';

/** Keeps its content out of screenshots while it is on the page. */
export function SecureScreenScope({ children }: { children: ReactNode }) {
  useLayoutEffect(() => {
    void secureScreen.acquire();
    return () => void secureScreen.release();
  }, []);
  return children;
}
