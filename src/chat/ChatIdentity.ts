/** What a chat is opened with. */
export interface ChatTarget {
  /** The other user of a private chat; one's own id for the file-transfer conversation. */
  readonly peerUid?: number;
  readonly groupId?: string;
  /** Given for the file-transfer conversation only. */
  readonly conversationId?: string;
  readonly title: string;
  readonly avatar?: string;
}
