import { memo, type ReactNode } from 'react';
import { CrashGuard, type PageFallback } from './CrashGuard';
import { LazyView } from './LazyView';
import type { Entry, EntryKind } from './Navigator';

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
        <LazyView {...content} fallback={fallback} />
      ) : (
        <Rendered render={content.render} />
      )}
    </CrashGuard>
  );
});

const Rendered = memo(({ render }: { render: () => ReactNode }) => render());
