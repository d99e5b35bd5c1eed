import { debugLog, WorkerClient } from '@/base';
import { type LocalFile, localFile } from '@/platform';
import { addedStrokes } from './addedStrokes';
import type { ChatImageEditDocument } from './ChatImageEditDocument';
import type { EditFunctions, MosaicPiece, Patch, Preview } from './pixels/editWorker';

/** Shows what the renderer made. */
interface EditScreen {
  /** The whole working picture of the document, scaled down. */
  showPicture(preview: Preview, document: ChatImageEditDocument): void;
  /** A part of that picture that changed, not scaled. */
  showPatch(patch: Patch): void;
  showFailure(): void;
}

/** Sharp on this screen, with some room to zoom. */
export function previewSide(): number {
  return Math.min(2048, Math.max(screen.width, screen.height) * devicePixelRatio);
}

/** Makes the pictures of one source's documents in a worker: a preview that follows the finger, and the result. */
export class EditRenderer {
  screen?: EditScreen;
  private readonly worker = new WorkerClient<EditFunctions>(
    () => new Worker(new URL('./pixels/editWorker.ts', import.meta.url), { type: 'module' }),
  );
  private wanted?: ChatImageEditDocument;
  private shown?: ChatImageEditDocument;
  private isBusy = false;

  /** Brings the preview up to date. What comes while it is being made is done at once afterwards. */
  async show(document: ChatImageEditDocument): Promise<void> {
    this.wanted = document;
    if (this.isBusy) return;
    this.isBusy = true;
    try {
      while (this.shown !== this.wanted) await this.catchUp(this.wanted);
    } catch (error) {
      debugLog('[editor]', 'no preview:', error);
      this.shown = undefined;
      this.screen?.showFailure();
    } finally {
      this.isBusy = false;
    }
  }

  /** Reads the picture's pixels ahead of the first mosaic. */
  prepareMosaic({ sourceFile, rotationQuarter, cropRectNormalized }: ChatImageEditDocument): void {
    if (this.isBusy) return;
    this.worker
      .call('hide', { blob: sourceFile.blob, geometry: { rotationQuarter, cropRectNormalized }, pieces: [] })
      .catch((error) => debugLog('[editor]', 'not prepared:', error));
  }

  /** Writes the document's picture into a new file. Fails without one. */
  async render({ sourceFile, ...edits }: ChatImageEditDocument): Promise<LocalFile> {
    // The worker gives up its preview for this.
    this.shown = undefined;
    const png = await this.worker.call('render', { blob: sourceFile.blob, edits });
    return localFile(png, `vemo_edit_${nextMicroseconds()}.png`);
  }

  /** Frees what the worker holds. */
  close(): void {
    this.screen = undefined;
    this.worker.stop();
  }

  private async catchUp(document: ChatImageEditDocument): Promise<void> {
    const { sourceFile, rotationQuarter, cropRectNormalized, mosaicStrokes } = document;
    const picture = { blob: sourceFile.blob, geometry: { rotationQuarter, cropRectNormalized } };
    const pieces = this.shown && addedMosaics(this.shown, document);
    this.shown = document;
    if (!pieces) {
      const preview = await this.worker.call('preview', {
        ...picture,
        mosaics: mosaicStrokes,
        maxSide: previewSide(),
      });
      this.screen?.showPicture(preview, document);
    } else if (pieces.length > 0) {
      const patch = await this.worker.call('hide', { ...picture, pieces });
      if (patch) this.screen?.showPatch(patch);
    }
  }
}

/** What has to be added to the picture of `before`; none when it has to be made anew. */
function addedMosaics(
  before: ChatImageEditDocument,
  after: ChatImageEditDocument,
): MosaicPiece[] | undefined {
  const isSamePicture =
    before.rotationQuarter === after.rotationQuarter &&
    before.cropRectNormalized === after.cropRectNormalized;
  return isSamePicture ? addedStrokes(before.mosaicStrokes, after.mosaicStrokes) : undefined;
}

let lastMicroseconds = 0;

/** The time since 1970, later with each call. */
function nextMicroseconds(): number {
  lastMicroseconds = Math.max(lastMicroseconds + 1, Date.now() * 1000);
  return lastMicroseconds;
}
