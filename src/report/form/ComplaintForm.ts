import { errorText, intOf, type JsonMap, longToastMs, PageState, type Toast, textOf } from '@/base';
import type { ParamsOf } from '@/nav';
import type { LocalFile } from '@/platform';
import { ApiException, type ChatMessage, type ImApiService } from '@/service';
import { mayBePicked } from '../pick/mayBePicked';

export const categories = ['色情/暴力', '传销/诈骗', '政治/谣言', '侵权/假冒', '赌博/非法', '其他'];
export const maxPictures = 9;

export interface Target extends Pick<ParamsOf<'complaint-guide'>, 'targetKind' | 'targetId' | 'title'> {
  messages: readonly ChatMessage[];
}

interface Parts {
  api: Pick<ImApiService, 'messageHistory' | 'submitReport'>;
  /** Makes the picture ready and hands it to the service. */
  upload: (file: LocalFile) => Promise<JsonMap>;
  toast: Toast;
  watchTop: () => () => boolean;
  /** Gives none when the user leaves. */
  pickMessages: (offered: readonly ChatMessage[], chosen: readonly string[]) => Promise<string[] | undefined>;
  close: () => void;
}

interface FormState {
  category: string;
  description: string;
  pictures: readonly string[];
  /** Pictures on their way to the service. */
  uploading: number;
  pickedIds: readonly string[];
  isSubmitting: boolean;
}

/** A complaint while it is being written. */
export class ComplaintForm extends PageState<FormState> {
  constructor(
    private readonly target: Target,
    private readonly parts: Parts,
  ) {
    super({ category: '', description: '', pictures: [], uploading: 0, pickedIds: [], isSubmitting: false });
  }

  edit(change: Partial<Pick<FormState, 'category' | 'description'>>): void {
    this.update(change);
  }

  /** What was picked as evidence has to be there before it is sent. */
  get canSubmit(): boolean {
    const { category, pickedIds, uploading, isSubmitting } = this.state;
    const { length } = this.reason;
    if (isSubmitting || uploading > 0 || !category || length === 0) return false;
    return pickedIds.length > 0 || length >= 4;
  }

  async submit(): Promise<void> {
    const { category, pictures, pickedIds } = this.state;
    const { api, toast, close } = this.parts;
    if (!this.canSubmit) {
      const missing = !category ? '请选择违规条目' : !this.reason ? '请填写描述' : '请完善投诉信息';
      return toast(missing, longToastMs);
    }
    this.update({ isSubmitting: true });
    try {
      await api.submitReport({
        targetType: this.target.targetKind,
        targetId: this.target.targetId,
        reason: this.reason,
        category,
        images: [...pictures],
        msgIds: [...pickedIds],
      });
      if (this.isShown) {
        toast('投诉已提交', longToastMs);
        close();
      }
    } catch (error) {
      this.tell(error);
    }
    this.update({ isSubmitting: false });
  }

  async addPicture(file: LocalFile): Promise<void> {
    const { pictures, uploading } = this.state;
    if (pictures.length + uploading >= maxPictures) return;
    this.update({ uploading: uploading + 1 });
    try {
      const reply = await this.parts.upload(file);
      const address = textOf(reply.url ?? reply.path);
      if (!address) throw new ApiException(-1, '上传失败');
      this.update({ pictures: [...this.state.pictures, address] });
    } catch (error) {
      this.tell(error);
    }
    this.update({ uploading: this.state.uploading - 1 });
  }

  async pickMessages(): Promise<void> {
    const isStillWanted = this.parts.watchTop();
    const own = this.target.messages.filter(mayBePicked);
    const offered = own.length > 0 ? own : (await this.fetchMessages()).filter(mayBePicked);
    if (!this.isShown) return;
    if (offered.length === 0) return this.parts.toast('暂无可选聊天记录，请填写描述后提交', longToastMs);
    if (!isStillWanted()) return;
    const pickedIds = await this.parts.pickMessages(offered, this.state.pickedIds);
    if (pickedIds) this.update({ pickedIds });
  }

  private get reason(): string {
    return this.state.description.trim();
  }

  private async fetchMessages(): Promise<ChatMessage[]> {
    const { targetKind, targetId } = this.target;
    const peerUid = intOf(targetId);
    if (targetKind === 'user' && peerUid < 1) return [];
    const chat = targetKind === 'group' ? { groupId: targetId } : { peerUid };
    return this.parts.api.messageHistory(100, chat).catch(() => []);
  }

  private tell(error: unknown): void {
    if (this.isShown) this.parts.toast(errorText(error), longToastMs);
  }
}
