import type { NamesByUid } from '@/forward';
import type { LocalFile } from '@/platform';
import type { ChatMessage } from '@/service';

export type ChatExportFormat = 'history' | 'pdf' | 'word';

export const formats = {
  history: { extension: 'json', label: '聊天记录', shortLabel: '聊天', type: 'application/json' },
  pdf: { extension: 'pdf', label: 'PDF', shortLabel: 'PDF', type: 'application/pdf' },
  word: {
    extension: 'docx',
    label: 'Word',
    shortLabel: 'Word',
    type: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  },
} satisfies Record<ChatExportFormat, object>;

/** A picture that was picked just now, or the address of one: of the service, or of a kept file. */
export type Thumbnail = LocalFile | string;

/** What the pages on the way to a file fill in, each its own part. They share the one object. */
export interface ChatExportDraft {
  /** Oldest first. */
  readonly messages: readonly ChatMessage[];
  readonly conversationTitle: string;
  readonly format: ChatExportFormat;
  readonly memberNames: NamesByUid;
  readonly memberAvatars: NamesByUid;
  readonly myUid: number;
  /** The chat's own avatar. */
  readonly peerAvatar: string;
  readonly isGroup: boolean;

  title: string;
  remarks: string;
  isPublic: boolean;
  /** As typed. */
  password?: string;
  /** Kept with the draft; nothing follows from it yet. */
  syncEssence: boolean;
  forbidShare: boolean;
  thumbnail?: Thumbnail;
}

export function displayName({ memberNames }: ChatExportDraft, uid: number): string {
  return memberNames.get(uid)?.trim() || `用户${uid}`;
}

export function avatarOf(
  { memberAvatars, isGroup, peerAvatar, myUid }: ChatExportDraft,
  uid: number,
): string {
  return memberAvatars.get(uid)?.trim() || (isGroup || uid === myUid ? '' : peerAvatar.trim());
}
