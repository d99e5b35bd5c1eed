import type { JsonMap } from '@/base';
import type { ChatMessage, UserCard } from '@/service';

export interface ChatMemberView {
  /** The name to show; may be empty. */
  readonly name: string;
  readonly avatar: string;
}

export interface ChatViewState {
  /** Oldest first. */
  readonly messages: readonly ChatMessage[];
  /** Private chats have an empty one. */
  readonly group: { readonly members: ReadonlyMap<number, ChatMemberView> };
}

/** An open chat, as far as what stands in it may know and move it. */
export interface ChatView {
  readonly state: ChatViewState;
  subscribe(listener: () => void): () => void;

  readonly target: {
    readonly peerUid?: number;
    readonly groupId?: string;
    /** Given for the file-transfer conversation only. */
    readonly conversationId?: string;
    readonly title: string;
    readonly avatar?: string;
  };
  readonly conversationId: string;
  readonly myUid: number;
  readonly isGroup: boolean;
  readonly isFileHelper: boolean;
  /** A chat with oneself: the self chat or the file-transfer conversation. */
  readonly isSelfLike: boolean;
  /** False once the user has left the chat: late answers then have nobody to speak to. */
  readonly isOpen: boolean;

  /** The name of a user in this chat; "对方" for a stranger. */
  displayNameFor(uid: number): string;
  /**
   * Leads the list to a message that is in it, and that a text of `writerUid` names. One that was on its way then is
   * named by the id that its sender gave it.
   */
  showMessage(id: string, writerUid: number): void;
  /** Writes keys over the content of a message as it is shown here, as when its money has been taken. */
  patchMessage(msgId: string, content: JsonMap): void;
  /** Of whom a card was sent, the card tells what the chat doesn't know. */
  openProfile(uid: number, card?: UserCard): void;
}
