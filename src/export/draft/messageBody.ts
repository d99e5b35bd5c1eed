/*
 * Puts a message into words for an exported page.
 */
import type { ChatMessage } from '@/service';

const worded = ['red_packet', 'transfer', 'call', 'system', 'chat_history'];

/** What an exported page says in place of the message's bubble. */
export function messageBody(message: ChatMessage, viewerUid: number): string {
  if (message.isRecalled) return '[已撤回]';
  if (message.isImage) return '[图片]';
  if (message.isVoice) return `[语音 ${message.durationSec}秒]`;
  if (message.isVideo) return '[视频]';
  if (message.isFile) return `[文件] ${message.fileName}`;
  // For these types and for cards the message's own text is passed over, so wordsFor supplies the
  // words. It also steps in when a text is blank.
  const text = worded.includes(message.msgType) || message.isUserCard ? '' : message.text.trim();
  return text || message.wordsFor(viewerUid);
}
