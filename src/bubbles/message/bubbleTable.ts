import type { ComponentType } from 'react';
import type { ChatMessage } from '@/service';

/** What a bubble lets its reader do. An action that is missing takes no taps. They stay the same between paints. */
export interface BubbleActions {
  jumpToQuoted?: (msgId: string) => void;
  playVoice?: (message: ChatMessage) => void;
  /** Only where the other side can be called: not in groups and not in chats with oneself. */
  startCall?: (isVideo: boolean) => void;
  openUserProfile?: (uid: number) => void;
}

export interface BubbleProps {
  message: ChatMessage;
  isMine: boolean;
  /** The signed-in user. */
  viewerUid: number;
  /** This voice message is being played. */
  isPlaying?: boolean;
  actions: BubbleActions;
}

export interface BubbleKind {
  Bubble: ComponentType<BubbleProps>;
  /** "plain" ones stand on the coloured ground of speech; the others draw their own shape. */
  look: 'plain' | 'media' | 'card';
}

const kinds = new Map<string, BubbleKind>();

/** The room that owns a kind of message says how it looks in a chat. */
export function registerBubble(msgType: string, kind: BubbleKind): void {
  kinds.set(msgType, kind);
}

/** These stay what they are even when their content holds a contact card. */
const neverCards = ['call', 'red_packet', 'transfer', 'image', 'voice', 'video', 'file', 'chat_history'];

/** A kind without a bubble shows as text. */
export function bubbleFor(message: ChatMessage): BubbleKind {
  const { msgType } = message;
  const isCard = !neverCards.includes(msgType) && message.isUserCard;
  return kinds.get(isCard ? 'user_card' : msgType) ?? kinds.get('text')!;
}
