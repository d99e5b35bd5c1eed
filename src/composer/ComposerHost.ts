import type { ChatMemberView, ChatView, ChatViewState } from '@/bubbles';
import type { ChatMessage } from '@/service';

export interface ComposerMember extends ChatMemberView {
  /** The names by which the member can be mentioned. */
  readonly mentionNames: readonly string[];
  /** Wrote here once, and is no member any more. */
  readonly hasLeft?: boolean;
}

export interface ComposerHostState extends ChatViewState {
  /** The peer may be written to without asking first. */
  readonly isFriend: boolean;
  readonly group: {
    readonly members: ReadonlyMap<number, ComposerMember>;
    readonly muteAll: boolean;
    readonly meMuted: boolean;
    /** The user is the owner or an admin. */
    readonly isManager: boolean;
    readonly isOwner: boolean;
    /** Why the user is no longer in the group. */
    readonly endedBecause?: string;
  };
}

/** What the composer and the message menu ask of the chat they belong to. The chat's store is one as it stands. */
export interface ComposerHost extends ChatView {
  readonly state: ComposerHostState;

  /** Takes messages out of the list for this user only. Fails when the service refuses. */
  hideForMe(msgIds: readonly string[]): Promise<void>;
  /** Also for a message that isn't shown any more. */
  isRecalled(message: ChatMessage): boolean;
  canRecall(message: ChatMessage): boolean;
  /** Shows the message recalled at once, and brings it back when the service refuses. */
  recall(message: ChatMessage): void;
  /** Fetches the members, among others. Never fails. */
  refreshGroup(): Promise<void>;
}
