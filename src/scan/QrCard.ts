import { errorText, longToastMs, PageState } from '@/base';
import { type Gallery, localFile } from '@/platform';

export const qrColours = ['#191919', '#07c160', '#10aeff', '#576b95'] as const;

interface Parts {
  gallery: Gallery;
  /** The card as it is drawn on the page, as a PNG; none when there is nothing to draw. */
  capture(): Promise<Blob | undefined>;
  /** Without ending. */
  fileName(): string;
  toast(message: string, durationMs?: number): void;
}

interface QrCardState {
  styleIndex: number;
  isSaving: boolean;
}

/** The look of a card with a code, and its way into the album. */
export class QrCard extends PageState<QrCardState> {
  constructor(private readonly parts: Parts) {
    super({ styleIndex: 0, isSaving: false });
  }

  changeStyle(): void {
    this.update({ styleIndex: (this.state.styleIndex + 1) % qrColours.length });
  }

  async saveImage(): Promise<void> {
    if (this.state.isSaving) return;
    const { gallery, capture, fileName } = this.parts;
    this.update({ isSaving: true });
    try {
      if (!(await gallery.requestAccess())) return this.tell('需要相册权限才能保存', longToastMs);
      const picture = await capture();
      if (!picture?.size) throw new Error('生成图片失败');
      await gallery.save(localFile(picture, `${fileName()}.png`), '澜朵');
      this.tell('已保存到相册');
    } catch (error) {
      this.tell(`保存失败：${errorText(error)}`, longToastMs);
    } finally {
      this.update({ isSaving: false });
    }
  }

  private tell(message: string, durationMs?: number): void {
    if (this.isShown) this.parts.toast(message, durationMs);
  }
}
