import type { ChatMessage } from '@/service';

export interface ComposerMember {
  /** The name to show; may be empty. */
  readonly name: string;
  readonly avatar: string;
  /** The names by which the member can be mentioned. */
  readonly mentionNames: readonly string[];
}

export interface ComposerHostState {
  /** The peer may be written to without asking first. */
  readonly isFriend: boolean;
  /** Private chats have an empty one. */
  readonly group: {
    readonly members: ReadonlyMap<number, ComposerMember>;
    readonly muteAll: boolean;
    readonly meMuted: boolean;
    /** The user is the owner or an admin. */
    readonly isManager: boolean;
  };
  /** Oldest first. */
  readonly messages: readonly ChatMessage[];
}

/** What the composer and the message menu ask of the chat they belong to. The chat's store is one as it stands. */
export interface ComposerHost {
  readonly state: ComposerHostState;
  subscribe(listener: () => void): () => void;

  readonly target: {
    readonly peerUid?: number;
    readonly groupId?: string;
    readonly title: string;
    readonly avatar?: string;
  };
  readonly conversationId: string;
  readonly myUid: number;
  readonly isGroup: boolean;
  readonly isFileHelper: boolean;
  /** A chat with oneself: the self chat or the file-transfer conversation. */
  readonly isSelfLike: boolean;

  /** Adds a message that is on its way, or one that failed before, and leads the list to it. */
  addPending(message: ChatMessage): void;
  /** Gives a pending row a new content or status, as when its upload is done. */
  replacePending(clientMsgId: string, message: ChatMessage): void;
  removePending(clientMsgId: string): void;
  /** Adds or replaces a message that the service answered with. */
  insertConfirmed(message: ChatMessage): void;
  /** Takes messages out of the list for this user only. Fails when the service refuses. */
  hideForMe(msgIds: readonly string[]): Promise<void>;
  canRecall(message: ChatMessage): boolean;
  /** Shows the message recalled at once, and brings it back when the service refuses. */
  recall(message: ChatMessage): void;
  /** Fetches the members, among others. Never fails. */
  refreshGroup(): Promise<void>;
}
