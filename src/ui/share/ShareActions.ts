import { errorText, Store } from '@/base';
import { nav } from '@/nav';
import { clipboard, type Gallery, type LocalFile, type Share, saveAsDownload } from '@/platform';
import { mostMomentPictures } from '@/service';
import { VemoToast } from '../VemoToast';
import { ShareContentHelper } from './ShareContentHelper';
import { shareSlots } from './shareSlots';
import { allImageUrls, momentTextOf, type VemoShareContent } from './VemoShareContent';

const album = '澜朵';

/** What the four targets of the share sheet do. */
export class ShareActions extends Store<{ isBusy: boolean }> {
  private image?: Promise<LocalFile | undefined>;

  constructor(
    private readonly content: VemoShareContent,
    private readonly close: () => void,
    private readonly device: { share: Share; gallery: Gallery },
  ) {
    super({ isBusy: false });
  }

  /**
   * The one picture as a file. Asked for when the sheet opens, since a browser lets a page share only shortly
   * after the tap, too short a time for a download.
   */
  prepareImage(): Promise<LocalFile | undefined> {
    const { imageFile, imageUrl, fileName } = this.content;
    this.image ??= (
      imageFile ? Promise.resolve(imageFile) : ShareContentHelper.imageFileFromUrl(imageUrl ?? '')
    ).then((file) => file && ShareContentHelper.copyToShareTemp(file, fileName));
    return this.image;
  }

  async toFriends(): Promise<void> {
    const { onShareInApp, message, conversationId } = this.content;
    if (onShareInApp) {
      this.close();
      await onShareInApp();
    } else if (message) {
      this.close();
      await shareSlots.forwardMessage(message, { excludeConversationId: conversationId });
    } else {
      VemoToast.show('请从聊天图片使用「分享到」');
    }
  }

  toMoments(): Promise<void> {
    return this.work('分享失败', async () => {
      const text = momentTextOf(this.content.text);
      const urls = allImageUrls(this.content).slice(0, mostMomentPictures);
      const file = urls.length === 0 ? this.content.imageFile : undefined;
      const images = file ? [file.blob] : urls;
      if (!text && images.length === 0) return VemoToast.show('没有可分享的内容');
      if (await shareSlots.blockIfMinorMode((message) => VemoToast.show(message))) return;
      this.close();
      await nav.open('moment-publish', { text, images });
    });
  }

  saveLocal(): Promise<void> {
    return this.work('保存失败', async () => {
      const { gallery } = this.device;
      if (!(await gallery.requestAccess())) return VemoToast.show('需要相册权限');
      const file = await this.prepareImage();
      if (!file) return this.forgetImage('没有可保存的图片');
      await gallery.save(file, album);
      VemoToast.show('已保存到相册');
      this.close();
    });
  }

  /** To other apps. */
  toSystem(): Promise<void> {
    return this.work('分享失败', async () => {
      const text = this.content.text?.trim() ?? '';
      const file = this.content.file ?? (await this.prepareImage());
      if (!file && !text) return this.forgetImage('没有可分享的内容');
      const { share } = this.device;
      const content = { title: file && '更多', text, file };
      if (!share.canShare(content)) {
        this.close();
        return this.handOver(text, file);
      }
      if (!share.isAllowedNow) return VemoToast.show('图片已准备好，请再点一次「更多」');
      // Begun before the sheet closes, so that it still belongs to the tap.
      const sharing = share.share(content);
      this.close();
      await sharing;
    });
  }

  /** Without a system share sheet: the file to the downloads, a text to the clipboard. */
  private async handOver(text: string, file: LocalFile | undefined): Promise<void> {
    if (file) {
      saveAsDownload(file);
      VemoToast.show('已保存到下载');
    } else {
      await clipboard.writeText(text);
      VemoToast.show('已复制');
    }
  }

  /** A picture that couldn't be fetched is tried again at the next tap. */
  private forgetImage(message: string): void {
    this.image = undefined;
    VemoToast.show(message);
  }

  private async work(failure: string, run: () => Promise<void>): Promise<void> {
    if (this.state.isBusy) return;
    this.update({ isBusy: true });
    try {
      await run();
    } catch (error) {
      VemoToast.show(`${failure}：${errorText(error)}`);
    } finally {
      this.update({ isBusy: false });
    }
  }
}
