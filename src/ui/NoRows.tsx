import type { ReactNode } from 'react';
import { LoadState } from './LoadState';

interface NoRowsProps {
  isLoading: boolean;
  /** Whether there are any isn't known. */
  hasFailed: boolean;
  retry: () => void;
  /** Says that there are none. */
  children: ReactNode;
}

/** Stands in place of a list's rows where there are none to show. Only a list that has come may be called empty. */
export function NoRows({ isLoading, hasFailed, retry, children }: NoRowsProps) {
  if (isLoading) return <LoadState />;
  return hasFailed ? <LoadState retry={retry} /> : children;
}
