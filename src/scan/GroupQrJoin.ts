import { errorText, intOf, isMap, type JsonMap, lineOf, longToastMs, PageState, textOf } from '@/base';
import type { ImApiService } from '@/service';
import type { SessionController } from '@/session';

interface Parts {
  api: Pick<ImApiService, 'groupQrPreview' | 'joinGroupByQr'>;
  session: Pick<SessionController, 'refreshHome'>;
  toast(message: string, durationMs?: number): void;
  close(): void;
  /** Opens the group's chat in place of the page. */
  openChat(groupId: string, title: string): Promise<void>;
}

interface GroupQrJoinState {
  /** What the service tells people who are no members. */
  preview: JsonMap;
  isLoading: boolean;
  isJoining: boolean;
}

/** The way into a group whose code was scanned. */
export class GroupQrJoin extends PageState<GroupQrJoinState> {
  constructor(
    private readonly groupId: string,
    private readonly parts: Parts,
  ) {
    super({ preview: {}, isLoading: true, isJoining: false });
  }

  override enter(): void {
    super.enter();
    void this.load();
  }

  get name(): string {
    return lineOf(this.state.preview.name, '群聊');
  }

  get memberCount(): number {
    return intOf(this.state.preview.member_count);
  }

  /** What the button says, and what it does, if anything. */
  get action(): { label: string; run?: () => Promise<void> } {
    const { preview, isJoining } = this.state;
    if (preview.in_group === true)
      return { label: '进入群聊', run: isJoining ? undefined : () => this.openChat() };
    if (preview.allow_qr_join === false) return { label: '无法加入' };
    if (isJoining) return { label: '请稍候…' };
    return { label: preview.join_confirm === true ? '申请加入群聊' : '加入群聊', run: () => this.join() };
  }

  private async load(): Promise<void> {
    try {
      const preview = await this.parts.api.groupQrPreview(this.groupId);
      this.update({ preview, isLoading: false });
    } catch (error) {
      if (!this.isShown) return;
      this.parts.toast(errorText(error), longToastMs);
      this.parts.close();
    }
  }

  private openChat(): Promise<void> {
    return this.parts.openChat(this.groupId, this.name);
  }

  private async join(): Promise<void> {
    if (this.state.isJoining) return;
    const { api, session, toast, close, openChat } = this.parts;
    this.update({ isJoining: true });
    try {
      const reply = await api.joinGroupByQr(this.groupId);
      // The chat needs the group in the home's lists.
      await session.refreshHome();
      if (!this.isShown) return;
      const status = textOf(reply.status);
      if (status === 'pending') {
        toast('已发送进群申请，请等待管理员确认');
        close();
      } else if (status === 'joined' || status === 'already') {
        const { group } = reply;
        if (isMap(group)) await openChat(textOf(group.group_id, this.groupId), lineOf(group.name, '群聊'));
        else await this.openChat();
      }
    } catch (error) {
      if (this.isShown) toast(errorText(error), longToastMs);
    } finally {
      this.update({ isJoining: false });
    }
  }
}
