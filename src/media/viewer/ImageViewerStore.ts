import { type Clock, clamp, errorText, intOf, longToastMs, Store, withTimeLimit } from '@/base';
import type { ImageStore, LocalFile } from '@/platform';
import { type ChatMessage, MediaUrl } from '@/service';
import type { ImageQrDetector } from './ImageQrDetector';

export interface ViewerPicture {
  url: string;
  message?: ChatMessage;
}

interface ViewerState {
  index: number;
  /** What each page shows: the picture as opened, or the original once it was loaded. */
  displayUrls: readonly string[];
  zoomedIn: boolean;
  saving: boolean;
  loadingOriginal: boolean;
  /** From the tap that asks for the sheet until it has closed. */
  sheetOpen: boolean;
  originalLoaded: ReadonlySet<number>;
  byteSizes: Readonly<Record<number, number>>;
  /** The code found in each picture; empty for none. */
  qrTexts: Readonly<Record<number, string>>;
}

interface ViewerParts {
  clock: Clock;
  images: Pick<ImageStore, 'file' | 'refresh'>;
  detector: ImageQrDetector;
  /** Both fail with a text for the user. */
  fileOf(url: string): Promise<LocalFile>;
  save(file: LocalFile): Promise<void>;
  edit(file: LocalFile): Promise<LocalFile | undefined>;
  tell(message: string, durationMs?: number): void;
}

/** A picture that loads for long is offered without its code, rather than not at all. */
const detectionLimitMs = 3000;

/** What the picture viewer knows of its pictures and does with them. */
export class ImageViewerStore extends Store<ViewerState> {
  private isClosed = false;

  constructor(
    readonly pictures: readonly ViewerPicture[],
    start: number,
    private readonly parts: ViewerParts,
  ) {
    super({
      index: clamp(start, 0, pictures.length - 1),
      displayUrls: pictures.map(({ url }) => url),
      zoomedIn: false,
      saving: false,
      loadingOriginal: false,
      sheetOpen: false,
      originalLoaded: new Set(),
      byteSizes: Object.fromEntries(pictures.map(({ message }, index) => [index, statedSize(message)])),
      qrTexts: {},
    });
  }

  get currentUrl(): string {
    return this.state.displayUrls[this.state.index] ?? '';
  }

  get currentMessage(): ChatMessage | undefined {
    return this.pictures[this.state.index]?.message;
  }

  get currentQr(): string {
    return this.state.qrTexts[this.state.index] ?? '';
  }

  /** Whether the page on display could show a better picture. */
  get offersOriginal(): boolean {
    const { index, originalLoaded } = this.state;
    if (!this.currentMessage?.hasOriginalImage || originalLoaded.has(index)) return false;
    const origin = this.originOf(index);
    return !origin || MediaUrl.cacheKey(origin) !== MediaUrl.cacheKey(this.currentUrl);
  }

  turnTo(index: number): void {
    this.update({ index, zoomedIn: false });
    this.lookAt(index);
  }

  setZoomedIn(zoomedIn: boolean): void {
    this.update({ zoomedIn });
  }

  /** Finds out what the page's buttons have to say. */
  lookAt(index: number): void {
    void this.resolveBytes(index);
    void this.detectQr(index);
  }

  close(): void {
    this.isClosed = true;
  }

  /** True when the original is on display. */
  async loadOriginal(): Promise<boolean> {
    const { index, loadingOriginal, originalLoaded } = this.state;
    const url = this.originOf(index);
    const source = MediaUrl.provider(url);
    if (loadingOriginal || originalLoaded.has(index) || !source) return false;
    this.update({ loadingOriginal: true });
    try {
      const { size } = await this.parts.images.refresh(source);
      if (this.isClosed) return false;
      this.update({
        displayUrls: this.state.displayUrls.with(index, url),
        originalLoaded: new Set([...this.state.originalLoaded, index]),
      });
      this.setBytes(index, size);
      return true;
    } catch (error) {
      this.report('原图加载失败', error);
      return false;
    } finally {
      this.update({ loadingOriginal: false });
    }
  }

  async save(): Promise<void> {
    if (this.state.saving) return;
    this.update({ saving: true });
    try {
      await this.parts.save(await this.parts.fileOf(this.currentUrl));
      this.tell('已保存到相册');
    } catch (error) {
      this.report('保存失败', error);
    } finally {
      this.update({ saving: false });
    }
  }

  /** The edited picture goes to the photo library. */
  async edit(): Promise<void> {
    const url = this.currentUrl.trim();
    if (!url) return;
    let edited: LocalFile | undefined;
    try {
      const file = await this.parts.fileOf(url);
      if (this.isClosed) return;
      edited = await this.parts.edit(file);
    } catch (error) {
      return this.report('无法编辑', error);
    }
    if (!edited || this.isClosed) return;
    try {
      await this.parts.save(edited);
      if (!this.isClosed) this.parts.tell('编辑结果已保存到相册');
    } catch (error) {
      this.report('保存编辑结果失败', error);
    }
  }

  /** Runs `show` once it is known whether the picture holds a code. The bars are hidden meanwhile. */
  async whileSheetOpen(show: () => Promise<void>): Promise<void> {
    if (this.state.sheetOpen || this.isClosed) return;
    this.update({ sheetOpen: true });
    try {
      const detection = this.detectQr(this.state.index);
      await withTimeLimit(this.parts.clock, detectionLimitMs, detection, undefined);
      if (!this.isClosed) await show();
    } finally {
      this.update({ sheetOpen: false });
    }
  }

  /** The code in the picture on display, looked for again when the page was turned meanwhile; empty without one. */
  async findQr(): Promise<string> {
    if (this.currentQr) return this.currentQr;
    const { index, qrTexts } = this.state;
    const { [index]: _, ...others } = qrTexts;
    this.parts.detector.clearCache(this.pictures[index]!.url);
    this.update({ qrTexts: others });
    await this.detectQr(index);
    return this.currentQr;
  }

  private async detectQr(index: number): Promise<void> {
    const picture = this.pictures[index];
    if (!picture || this.state.qrTexts[index] !== undefined) return;
    const text = await this.parts.detector.detectFromUrl(picture.url);
    if (!this.isClosed) this.update({ qrTexts: { ...this.state.qrTexts, [index]: text } });
  }

  private async resolveBytes(index: number): Promise<void> {
    if (this.state.byteSizes[index] || !this.pictures[index]?.message?.hasOriginalImage) return;
    const source = MediaUrl.provider(this.originOf(index));
    const file = source && (await this.parts.images.file(source));
    if (file) this.setBytes(index, file.size);
  }

  private setBytes(index: number, size: number): void {
    if (size > 0) this.update({ byteSizes: { ...this.state.byteSizes, [index]: size } });
  }

  private originOf(index: number): string {
    return MediaUrl.resolve(this.pictures[index]?.message?.mediaOriginUrl);
  }

  private report(what: string, error: unknown): void {
    this.tell(`${what}：${errorText(error)}`);
  }

  private tell(message: string): void {
    if (!this.isClosed) this.parts.tell(message, longToastMs);
  }
}

/** The size of the best picture, as the message states it; 0 when it doesn't. */
function statedSize(message: ChatMessage | undefined): number {
  const { origin_size, hd_size, size } = message?.content ?? {};
  const best = intOf(origin_size ?? hd_size);
  return Math.max(0, best > 0 ? best : intOf(size));
}
