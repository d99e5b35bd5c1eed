/*
 * Shows a panel that can't be dismissed while PageCapture works, and hands its result to the
 * caller. The panel's `close` is what PageCapture calls at the end, with a file or 'failed'.
 */
import { usePageState, useStore } from '@/base';
import { nav } from '@/nav';
import { Spinner } from '@/ui';
import type { ChatExportDraft } from '../draft/ChatExportDraft';
import css from './capturePages.module.css';
import { type Captured, PageCapture } from './PageCapture';

/** The finished document; none when the user went back meanwhile. */
export async function capturePages(draft: ChatExportDraft): Promise<Blob | undefined> {
  const captured = await nav.show<Captured>(
    'dialog',
    (close) => <CapturePanel draft={draft} close={close} />,
    { dismissible: false, barrier: '#00000099', label: '正在导出' },
  );
  // Failure becomes an exception here, so that callers can tell it from going back, which gives
  // undefined.
  if (captured === 'failed') throw new Error('截图失败，请重试');
  return captured?.file;
}

function CapturePanel({ draft, close }: { draft: ChatExportDraft; close: (captured: Captured) => void }) {
  const capture = usePageState(() => new PageCapture(draft, close));
  const status = useStore(capture, (state) => state.status);
  return (
    <div className={css.panel} data-theme="light">
      <Spinner color="var(--vemo-brand)" />
      <p role="status">{status}</p>
    </div>
  );
}
