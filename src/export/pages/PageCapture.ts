/*
 * Turns a draft into a finished file: builds the rows, loads their pictures, groups the rows into
 * pages and hands these to a worker one after another. The worker needs 'start' first, then each
 * 'draw' in order, then 'finish', and so every call is awaited before the next. Leaving stops the
 * worker.
 */
import { debugLog, PageState, WorkerClient } from '@/base';
import type { ChatExportDraft } from '../draft/ChatExportDraft';
import { captureRows, picturesOf } from './CaptureRow';
import { loadPictures } from './loadPictures';
import type { PageFunctions } from './pageWorker';
import { paginate } from './paginate';

export type Captured = { file: Blob } | 'failed';

/** Draws a chat as a document, away from the page's own thread, for as long as its panel is shown. */
export class PageCapture extends PageState<{ status: string }> {
  private readonly worker = new WorkerClient<PageFunctions>(
    () => new Worker(new URL('./pageWorker.ts', import.meta.url), { type: 'module' }),
  );

  constructor(
    private readonly draft: ChatExportDraft,
    private readonly finish: (captured: Captured) => void,
  ) {
    super({ status: '正在加载图片与表情…' });
  }

  override enter(): void {
    super.enter();
    this.run().then(
      (file) => file && this.finish({ file }),
      (error) => {
        // After leaving there is no panel left to close, so a late error is dropped without a
        // word.
        if (!this.isShown) return;
        debugLog('[export]', 'drawing failed:', error);
        this.finish('failed');
      },
    );
  }

  override leave(): void {
    super.leave();
    this.worker.stop();
  }

  private async run(): Promise<Blob | undefined> {
    const { draft, worker } = this;
    const rows = captureRows(draft);
    const pictures = await loadPictures(picturesOf(rows));
    const pages = paginate(rows);
    // The user may have left while pictures were loading. The undefined given here makes enter()
    // skip its callback.
    if (!this.isShown) return undefined;
    await worker.call('start', { format: draft.format === 'pdf' ? 'pdf' : 'word', pictures });
    for (const [index, page] of pages.entries()) {
      this.update({ status: `正在生成 ${index + 1}/${pages.length}` });
      await worker.call('draw', page);
    }
    return worker.call('finish', draft.title.trim() || draft.conversationTitle);
  }
}
