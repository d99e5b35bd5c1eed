import { startTransition, useCallback, useEffect, useState } from 'react';
import { debugLog, failedUnasked } from '@/base';
import type { PageFallback } from './CrashGuard';
import type { LazyPage } from './LazyPage';

interface LazyViewProps {
  page: LazyPage;
  params: object | undefined;
  fallback: PageFallback;
  /** False while nobody sees it: then a failure bothers nobody, and the code is asked for again later. */
  isSeen?: boolean;
}

/** A component whose code may still have to be fetched. */
export function LazyView({ page, params, fallback: Fallback, isSeen = true }: LazyViewProps) {
  const [state, setState] = useState<'loading' | 'ready' | 'failed'>(page.component ? 'ready' : 'loading');

  const load = useCallback(() => {
    setState('loading');
    page.load().then(
      () => startTransition(() => setState('ready')),
      (error) => {
        if (!isSeen) failedUnasked(error);
        debugLog('[nav]', "a page's code could not be loaded", error);
        setState('failed');
      },
    );
  }, [page, isSeen]);

  useEffect(() => {
    if (!page.component) load();
  }, [page, load]);

  const Page = page.component;
  if (Page) return <Page {...params} />;
  return <Fallback retry={state === 'failed' ? load : undefined} />;
}
