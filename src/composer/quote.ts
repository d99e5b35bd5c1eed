/*
 * Turns a message into the flat JSON that a quoting text carries. The message type picks a short
 * text and media addresses, which are merged with the message's ids, its time and the sender's
 * public name.
 */
import type { JsonMap } from '@/base';
import { lineOf } from '@/base';
import { publicNameOf } from '@/directory';
import type { ChatMessage } from '@/service';
import type { ComposerHost } from './ComposerHost';

/** What a text carries of the message that it quotes. */
export function quotePayload(message: ChatMessage, { target }: ComposerHost): JsonMap {
  const { text, ...media } = excerpt(message);
  return {
    msg_id: message.msgId,
    text,
    from_uid: message.fromUid,
    name: publicNameOf({ groupId: target.groupId, peerUid: message.fromUid }),
    created_at: message.createdAt,
    msg_type: message.msgType,
    ...media,
  };
}

function excerpt(message: ChatMessage): { text: string; thumb?: string; url?: string } {
  const { mediaThumbUrl, mediaUrl, momentShareThumb } = message;
  switch (message.msgType) {
    case 'image':
      return { text: '[图片]', thumb: mediaThumbUrl || mediaUrl, url: mediaUrl };
    case 'video':
      return { text: '[视频]', thumb: mediaThumbUrl, url: mediaUrl };
    case 'voice':
      // Five seconds give `[语音]5"`, while less than one leaves the number out.
      return { text: message.durationSec < 1 ? '[语音]' : `[语音]${message.durationSec}"` };
    case 'location':
      return { text: `[位置]${message.locationName || message.locationAddress}` };
    case 'moment_share':
      // Spreading an empty string adds no keys, so a share without a picture has no `thumb` at
      // all.
      return { text: message.previewText, ...(momentShareThumb && { thumb: momentShareThumb }) };
    default:
      // A user card skips its own text, and so does a message whose line is blank once trimmed.
      return { text: (!message.isUserCard && lineOf(message.text).trim()) || message.previewText };
  }
}
