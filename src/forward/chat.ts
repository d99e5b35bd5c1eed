/*
 * Connects forwarding, favourites and chat records to the chat screen by registering handlers
 * while the module loads. It exports nothing, so it has to be imported for that effect. A single
 * message is forwarded or kept from its own actions, a selection is kept or sent as one merged
 * record, and the favourite tool posts a kept item into the open chat.
 */
import { registerMessageKind } from '@/bubbles';
import { registerSelectionActions } from '@/chat';
import { type ComposerStore, registerMessageActions, registerTools } from '@/composer';
import { publicNameOf } from '@/directory';
import { nav } from '@/nav';
import { isPending, sessionEpoch } from '@/session';
import { VemoToast } from '@/ui';
import { FavoriteForward } from './content/FavoriteForward';
import { keepMessages } from './fromChat/keepMessages';
import { peopleOf } from './fromChat/peopleOf';
import { ChatHistoryBubble } from './record/ChatHistoryBubble';
import { openRecord } from './record/openRecord';
import { ForwardActionSheet } from './send/ForwardActionSheet';
import { ForwardHelper } from './send/ForwardHelper';

registerMessageKind('chat_history', {
  Bubble: ChatHistoryBubble,
  look: 'card',
  open: (message, { conversationId }) => openRecord(message.content, { message, conversationId }),
});

registerMessageActions({
  // Images take the action sheet, all else goes straight to the helper. Both are told which chat
  // the message comes from, so that it can be left out of the targets.
  forward: (message, { host: { conversationId: excludeConversationId } }) =>
    message.isImage
      ? ForwardActionSheet.show(message, { excludeConversationId })
      : ForwardHelper.forwardMessages([message], { excludeConversationId }),
  async fav(message, { host }) {
    if (await keepMessages([message], host)) VemoToast.show('已收藏');
  },
});

registerSelectionActions({
  async fav(messages, chat) {
    const isKept = await keepMessages(messages, chat);
    if (isKept) VemoToast.showSnackBar('已收藏');
    return isKept;
  },
  async send(messages, chat) {
    if (messages.length === 0) return false;
    const { names: memberNames, avatars: memberAvatars } = peopleOf(chat);
    // A record tells what was said, and a message that never went out wasn't.
    const said = messages.filter((message) => !isPending(message));
    return ForwardHelper.forwardMessages(said, {
      mode: 'merged',
      mergeTitle: publicNameOf(chat.target),
      memberNames,
      memberAvatars,
      isGroup: chat.isGroup,
      excludeConversationId: chat.conversationId,
    });
  },
});

registerTools({ favorite: pickAndSendFavorite });

async function pickAndSendFavorite(composer: ComposerStore): Promise<void> {
  if (!composer.mayPost()) return;
  // Picking can outlast the session. The epoch is compared again after each wait, so a favourite
  // picked in one session isn't posted in the next, nor an error shown there.
  const epoch = sessionEpoch();
  const favorite = await nav.open('favorite-picker', { targetName: composer.host.target.title });
  if (!favorite || epoch !== sessionEpoch()) return;
  const message = FavoriteForward.toChatMessage(favorite);
  if (!message) return VemoToast.showSnackBar('该收藏无法发送');
  const { msgType, content } = message;
  // A refusal is read from the outcome as a value. When post() returns nothing, there is no
  // outcome to wait for and no notice is shown.
  const error = (await composer.post(msgType, content, {}, { isRequest: true })?.outcome)?.error;
  if (error && epoch === sessionEpoch()) VemoToast.showSnackBar(error);
}
