import { startTransition, useCallback, useEffect, useState } from 'react';
import { debugLog } from '@/base';
import type { PageFallback } from './CrashGuard';
import type { LazyPage } from './LazyPage';

interface LazyViewProps {
  page: LazyPage;
  params: object | undefined;
  fallback: PageFallback;
}

/** A component whose code may still have to be fetched. */
export function LazyView({ page, params, fallback: Fallback }: LazyViewProps) {
  const [state, setState] = useState<'loading' | 'ready' | 'failed'>(page.component ? 'ready' : 'loading');

  const load = useCallback(() => {
    setState('loading');
    page.load().then(
      () => startTransition(() => setState('ready')),
      (error) => {
        debugLog('[nav]', "a page's code could not be loaded", error);
        setState('failed');
      },
    );
  }, [page]);

  useEffect(() => {
    if (!page.component) load();
  }, [page, load]);

  const Page = page.component;
  if (Page) return <Page {...params} />;
  return <Fallback retry={state === 'failed' ? load : undefined} />;
}
