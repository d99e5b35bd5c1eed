/*
 * Opens the full view of a picture or video. Both functions prefer the address on the service and
 * turn to the file that the outbox has for the message when there is none to use.
 */
import { openLocalPicture, openPictures, openVideo as playVideo } from '@/media';
import { nav } from '@/nav';
import { type ChatMessage, MediaUrl } from '@/service';
import { outbox } from '@/session';
import { VemoToast } from '@/ui';
import type { ChatView } from './ChatView';

/** The picture among all pictures that the chat has loaded. */
export async function openPicture(message: ChatMessage, chat: ChatView): Promise<void> {
  if (!message.mediaUrl) {
    const file = await outbox.fileOf(message, 'main');
    return file && openLocalPicture(file);
  }
  const { messages } = chat.state;
  const withPicture = messages.filter((other) => other.isImage && other.mediaUrl);
  // Compared by identity: a message that is not the very object in the chat's list is shown alone,
  // without neighbours to swipe to.
  const isInList = withPicture.includes(message);
  await openPictures({
    urls: (isInList ? withPicture : [message]).map(({ mediaUrl }) => mediaUrl),
    initialIndex: withPicture.indexOf(message),
    imageMessages: isInList ? withPicture : [message],
    chatMediaMessages: messages.filter((other) => (other.isImage || other.isVideo) && other.mediaUrl),
    excludeConversationId: chat.conversationId,
  });
}

export async function openVideo(message: ChatMessage): Promise<void> {
  const { mediaUrl, mediaThumbUrl } = message;
  if (MediaUrl.resolve(mediaUrl)) return playVideo({ url: mediaUrl, cover: mediaThumbUrl });
  const file = await outbox.fileOf(message, 'main');
  // The local file goes to the player directly, with an empty address. The toast is left for
  // messages with neither.
  if (file) await nav.open('video-player', { url: '', cover: '', file });
  else VemoToast.showSnackBar('视频地址无效');
}
