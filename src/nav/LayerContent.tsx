import { Component, type ComponentType, memo, type ReactNode, useCallback, useEffect, useState } from 'react';
import { debugLog } from '@/base';
import type { LazyPage } from './LazyPage';
import type { Entry, EntryKind } from './Navigator';

/** Stands in for a page whose code is on its way; with `retry`, for one that couldn't be loaded or has crashed. */
export type PageFallback = ComponentType<{ retry?: () => void }>;

interface LayerContentProps {
  content: Entry['content'];
  kind: EntryKind;
  close: () => void;
  fallback: PageFallback;
}

export const LayerContent = memo(function LayerContent({
  content,
  kind,
  close,
  fallback,
}: LayerContentProps) {
  return (
    <CrashGuard close={kind === 'page' ? undefined : close} fallback={fallback}>
      {'page' in content ? (
        <RoutePage {...content} fallback={fallback} />
      ) : (
        <Rendered render={content.render} />
      )}
    </CrashGuard>
  );
});

const Rendered = memo(({ render }: { render: () => ReactNode }) => render());

interface RoutePageProps {
  page: LazyPage;
  params: object | undefined;
  fallback: PageFallback;
}

function RoutePage({ page, params, fallback: Fallback }: RoutePageProps) {
  const [state, setState] = useState<'loading' | 'ready' | 'failed'>(page.component ? 'ready' : 'loading');

  const load = useCallback(() => {
    setState('loading');
    page.load().then(
      () => setState('ready'),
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

interface CrashGuardProps {
  /** What isn't a page has no room for an explanation and closes instead. */
  close?: () => void;
  fallback: PageFallback;
  children: ReactNode;
}

/** One page that crashes must not take the others with it. */
export class CrashGuard extends Component<CrashGuardProps, { hasCrashed: boolean }> {
  override state = { hasCrashed: false };

  static getDerivedStateFromError() {
    return { hasCrashed: true };
  }

  override componentDidCatch(error: unknown) {
    debugLog('[nav]', 'a page crashed', error);
    this.props.close?.();
  }

  override render() {
    const { close, fallback: Fallback, children } = this.props;
    if (!this.state.hasCrashed) return children;
    return close ? null : <Fallback retry={() => this.setState({ hasCrashed: false })} />;
  }
}
