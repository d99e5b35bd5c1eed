import { errorText, longToastMs, PageState, type Toast } from '@/base';
import type { ConversationItem } from '@/service';
import { type ConversationList, sessionEpoch } from '@/session';

interface ChatHistoriesParts {
  conversations: Pick<ConversationList, 'updateConversationPref'>;
  refreshHome: () => Promise<void>;
  toast: Toast;
}

/** Clears and deletes the user's chats, for this user alone. One thing at a time. */
export class ChatHistories extends PageState<{ isBusy: boolean }> {
  constructor(private readonly parts: ChatHistoriesParts) {
    super({ isBusy: false });
  }

  async clear({ conversationId }: ConversationItem): Promise<void> {
    await this.work(async () => {
      await this.parts.conversations.updateConversationPref(conversationId, { clearHistory: true });
      return '已清空';
    });
  }

  async delete({ conversationId }: ConversationItem): Promise<void> {
    await this.work(async () => {
      await this.parts.conversations.updateConversationPref(conversationId, { deleted: true });
      return '';
    });
  }

  /** Goes on after the page is left, but not for the next user: groups that both are in have the same ids. */
  async clearAll(rows: readonly ConversationItem[]): Promise<void> {
    const { conversations, refreshHome } = this.parts;
    const epoch = sessionEpoch();
    await this.work(async () => {
      try {
        for (const [at, { conversationId }] of rows.entries()) {
          if (epoch !== sessionEpoch()) return '';
          const refresh = at === rows.length - 1;
          await conversations.updateConversationPref(conversationId, { clearHistory: true }, { refresh });
        }
      } catch (error) {
        if (epoch === sessionEpoch()) await refreshHome();
        throw error;
      }
      return '已全部清空';
    });
  }

  /** Says what the work gives, or why it failed, unless the user has changed meanwhile. */
  private async work(run: () => Promise<string>): Promise<void> {
    if (this.state.isBusy) return;
    const epoch = sessionEpoch();
    this.update({ isBusy: true });
    const outcome = await run().catch(errorText);
    this.update({ isBusy: false });
    if (outcome && epoch === sessionEpoch()) this.parts.toast(outcome, longToastMs);
  }
}
