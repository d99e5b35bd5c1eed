import { useEffect, useRef } from 'react';
import { usePage } from '@/nav';
import { showVemoConfirmDialog } from './showVemoConfirmDialog';

/** Whether the user gives up what they have written. */
export function confirmLeave(): Promise<boolean> {
  return showVemoConfirmDialog({
    message: '退出此次编辑？',
    cancelLabel: '继续编辑',
    confirmLabel: '退出',
    confirmColor: 'var(--vemo-badge)',
  });
}

/** Asks before the page around it is left, by the back button or a swipe, with something that isn't saved. */
export function useLeaveQuestion(isWritten: boolean): void {
  const page = usePage();
  const mustAsk = useRef(isWritten);
  mustAsk.current = isWritten;
  useEffect(() => {
    page.setCloseGuard(() => !mustAsk.current || confirmLeave());
    return () => page.setCloseGuard(null);
  }, [page]);
}
