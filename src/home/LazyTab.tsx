import { useState } from 'react';
import { CrashGuard, LazyPage, LazyView } from '@/nav';
import { LoadState } from '@/ui';
import { type HomeTabProps, homeSlots } from './homeSlots';

/** A tab that belongs to another room, or how far its loading is. */
export function LazyTab({ name, ...props }: HomeTabProps & { name: keyof typeof homeSlots }) {
  const [page] = useState(() => new LazyPage(homeSlots[name]));
  return (
    <CrashGuard fallback={LoadState}>
      <LazyView page={page} params={props} fallback={LoadState} isSeen={props.isCurrent} />
    </CrashGuard>
  );
}
