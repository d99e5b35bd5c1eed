export interface ChatMember {
  /** The name to show; may be empty. */
  readonly name: string;
  readonly avatar: string;
  /** "owner", "admin", "member" or empty. */
  readonly role: string;
  /** The names by which the member can be mentioned. */
  readonly mentionNames: readonly string[];
}

/** What a chat needs to know about its group. */
export interface ChatGroup {
  readonly members: ReadonlyMap<number, ChatMember>;
  /** 0 when unknown. */
  readonly memberCount: number;
  readonly muteAll: boolean;
  readonly meMuted: boolean;
  /** The user is the owner or an admin. */
  readonly isManager: boolean;
  readonly isOwner: boolean;
  readonly forbidExport: boolean;
  /** Undefined until a group record was read. */
  readonly readReceipt: boolean | undefined;
  readonly recallLimitSec: number;
}
