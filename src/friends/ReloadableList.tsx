import type { ReactNode } from 'react';
import { Spinner, VemoPullRefresh } from '@/ui';
import css from './ReloadableList.module.css';

interface ReloadableListProps {
  isLoading: boolean;
  onReload: () => Promise<void>;
  /** Tells one list from another, which begins at its top. */
  listed?: unknown;
  children: ReactNode;
}

/** A list that a pull reloads. It hides while it loads, and is then where it was. */
export function ReloadableList({ isLoading, onReload, listed, children }: ReloadableListProps) {
  return (
    <div className={css.frame}>
      <div className={css.list} data-hidden={isLoading || undefined}>
        <VemoPullRefresh onRefresh={onReload} listed={listed}>
          {children}
        </VemoPullRefresh>
      </div>
      {isLoading && (
        <div className={css.waiting}>
          <Spinner />
        </div>
      )}
    </div>
  );
}
