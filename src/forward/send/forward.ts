/*
 * Picks the `ForwardHelper` method that fits what a request carries.
 */
import type { ToForward } from '@/ui';
import { ForwardHelper } from './ForwardHelper';

/** Forwards what a lower room hands over. */
export function forward(what: ToForward): Promise<boolean> {
  const { messages = [], imageUrls, card, recordTitle, excludeConversationId, doneText } = what;
  // The order of the checks decides when several fields are given: pictures go before a card, a
  // card before messages.
  if (imageUrls) return ForwardHelper.forwardImageUrls(imageUrls, excludeConversationId);
  if (card) return ForwardHelper.forwardCard(card, excludeConversationId);
  // Compared with undefined, so an empty title still leads to the mode picker.
  if (recordTitle === undefined)
    return ForwardHelper.forwardMessages(messages, { excludeConversationId, doneText });
  return ForwardHelper.forwardMessagesWithModePicker(messages, recordTitle, excludeConversationId);
}
