import type { ComponentType } from 'react';
import { type ChatMessage, type MessageFacts, registerPreview } from '@/service';
import type { ChatView } from './ChatView';

export interface BubbleProps {
  message: ChatMessage;
  isMine: boolean;
  /** The signed-in user. */
  viewerUid: number;
  chat: ChatView;
}

/** All that a kind of message brings to a chat. What changes while it is shown, a bubble reads from its own room. */
interface MessageKind {
  Bubble: ComponentType<BubbleProps>;
  /** "plain" ones stand on the coloured ground of speech; the others draw their own shape. */
  look: 'plain' | 'media' | 'card';
  /** A tap on the bubble. Without it, only what the bubble has of its own takes taps. */
  open?(message: ChatMessage, chat: ChatView): unknown;
  /** One line for lists, notices and quotes, for kinds that the service's models don't word themselves. */
  preview?(message: MessageFacts, viewerUid: number): string;
  /** Actions of the message menu that make no sense here. */
  without?: readonly string[];
  /** These actions alone, in this order. */
  menu?: readonly string[];
}

const kinds = new Map<string, MessageKind>();

/** The room that owns a kind of message says how it looks and what it does in a chat. */
export function registerMessageKind(msgType: string, kind: MessageKind): void {
  kinds.set(msgType, kind);
  if (kind.preview) registerPreview(msgType, kind.preview);
}

/** These stay what they are even when their content holds a contact card. */
const neverCards = ['call', 'red_packet', 'transfer', 'image', 'voice', 'video', 'file', 'chat_history'];

/** A kind that no room knows shows as text. */
export function kindOf(message: ChatMessage): MessageKind {
  const { msgType } = message;
  const isCard = !neverCards.includes(msgType) && message.isUserCard;
  return kinds.get(isCard ? 'user_card' : msgType) ?? kinds.get('text')!;
}
