import { nav } from '@/nav';
import type { ChatMessage } from '@/service';
import { sessionEpoch } from '@/session';
import { type ToForward, VemoToast } from '@/ui';
import { filterForwardable } from '../content/FavoriteForward';
import type { ForwardTarget } from '../targets/ForwardTarget';
import { ForwardModeSheet } from './ForwardModeSheet';
import {
  type ForwardOptions,
  forwardImageUrlsToTargets,
  forwardToTargets,
  sendAndTell,
} from './forwardToTargets';

interface ForwardRequest extends ForwardOptions {
  /** Where the messages come from, and so not offered first. */
  excludeConversationId?: string;
}

/** Lets the user choose chats and sends messages there. Each gives true when any went out. */
export const ForwardHelper = {
  async forwardMessages(
    messages: readonly ChatMessage[],
    { excludeConversationId, ...options }: ForwardRequest = {},
  ): Promise<boolean> {
    const forwardable = filterForwardable(messages);
    if (forwardable.length === 0) {
      const isVoice = messages.length > 0 && messages.every((message) => message.isVoice);
      VemoToast.showSnackBar(isVoice ? '语音消息不支持转发' : '没有可转发的消息');
      return false;
    }
    const targets = await ForwardHelper.pickTargets(excludeConversationId);
    return targets.length > 0 && forwardToTargets(forwardable, targets, options);
  },

  /** Asks first whether several messages go as one record, which then has this title. */
  async forwardMessagesWithModePicker(
    messages: readonly ChatMessage[],
    mergeTitle: string,
    excludeConversationId?: string,
  ): Promise<boolean> {
    const mode = filterForwardable(messages).length > 1 ? await ForwardModeSheet.show() : 'oneByOne';
    if (!mode) return false;
    return ForwardHelper.forwardMessages(messages, { mode, mergeTitle, excludeConversationId });
  },

  async forwardImageUrls(urls: readonly string[], excludeConversationId?: string): Promise<boolean> {
    const pictures = urls.map((url) => url.trim()).filter(Boolean);
    if (pictures.length === 0) {
      VemoToast.showSnackBar('没有可转发的图片');
      return false;
    }
    const targets = await ForwardHelper.pickTargets(excludeConversationId);
    return targets.length > 0 && forwardImageUrlsToTargets(pictures, targets);
  },

  async forwardCard(card: NonNullable<ToForward['card']>, excludeConversationId?: string): Promise<boolean> {
    const targets = await ForwardHelper.pickTargets(excludeConversationId);
    return targets.length > 0 && sendAndTell([card], targets, card.doneText(targets.length));
  },

  /** In the order of choosing. None when the user left, or is another one by now. */
  async pickTargets(excludeConversationId?: string): Promise<readonly ForwardTarget[]> {
    const epoch = sessionEpoch();
    const targets = await nav.open('forward-picker', { excludeConversationId });
    return epoch === sessionEpoch() ? ((targets ?? []) as readonly ForwardTarget[]) : [];
  },
};
