import { errorText, PageState } from '@/base';
import { ConversationItem, type ConversationPref } from '@/service';
import { conversationList } from '@/session';
import { VemoSnack } from '@/ui';

type SwitchName = {
  [Key in keyof ConversationPref & keyof ConversationItem]: ConversationItem[Key] extends boolean
    ? Key
    : never;
}[keyof ConversationPref & keyof ConversationItem];

/** The user's own settings of one chat. A chat that the home doesn't list has the usual ones. */
export class ConversationPrefs extends PageState<{ row: ConversationItem }> {
  private stopListening = (): void => {};
  private seen: ConversationItem | undefined;

  constructor(
    readonly conversationId: string,
    private readonly list: Pick<
      typeof conversationList,
      'findConversation' | 'subscribe' | 'updateConversationPref'
    > = conversationList,
    private readonly toast: (message: string) => void = VemoSnack.show,
  ) {
    super({ row: list.findConversation(conversationId) ?? new ConversationItem({ conversationId }) });
    this.seen = this.state.row;
  }

  override enter(): void {
    super.enter();
    this.stopListening = this.list.subscribe(() => this.follow());
    this.follow();
  }

  override leave(): void {
    super.leave();
    this.stopListening();
  }

  /** Shows the new value at once; a refusal brings the old one back. The word is for a success. */
  async set(name: SwitchName, value: boolean, { done = '', refresh = true } = {}): Promise<void> {
    const before = this.state.row[name];
    this.show({ [name]: value });
    try {
      await this.list.updateConversationPref(this.conversationId, { [name]: value }, { refresh });
      if (this.isShown) this.toast(done);
    } catch (error) {
      this.show({ [name]: before });
      if (this.isShown) this.toast(errorText(error));
    }
  }

  /** An empty remark takes it away. Fails when the service refuses. */
  async setRemark(groupRemark: string): Promise<void> {
    await this.list.updateConversationPref(this.conversationId, { groupRemark });
    this.show({ groupRemark });
  }

  private show(change: Parameters<ConversationItem['copyWith']>[0]): void {
    this.update({ row: this.state.row.copyWith(change) });
  }

  private follow(): void {
    const row = this.list.findConversation(this.conversationId);
    if (!row || row === this.seen) return;
    this.seen = row;
    this.update({ row });
  }
}
