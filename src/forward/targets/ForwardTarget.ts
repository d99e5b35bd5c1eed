import { directory } from '@/directory';
import type { ConversationItem, FriendUser, GroupInfo } from '@/service';
import { FileTransferHelper, type PostTarget } from '@/session';

/** A chat to send to. */
export interface ForwardTarget extends PostTarget {
  /** Names the target among the recent ones. */
  readonly key: string;
  readonly title: string;
  readonly avatar: string;
  readonly isGroup: boolean;
  /** 0 when unknown, and for a person. */
  readonly memberCount: number;
}

export type TargetCatalog = ReadonlyMap<string, ForwardTarget>;

export const ForwardTarget = {
  fromGroup(group: { groupId: string; title: string; avatar: string; memberCount: number }): ForwardTarget {
    return { ...group, key: `g_${group.groupId}`, isGroup: true };
  },

  fromPeer(uid: number, title: string, avatar: string): ForwardTarget {
    return { key: `p_${uid}`, peerUid: uid, title, avatar, isGroup: false, memberCount: 0 };
  },
};

/** The chat of a row of the home. */
function targetFromConversation(row: ConversationItem): ForwardTarget | undefined {
  const { conversationId, groupId, avatar, peer, displayTitle: title } = row;
  if (row.chatType === 'group') {
    const memberCount = directory.groups.find((group) => group.groupId === groupId)?.memberCount ?? 0;
    return groupId ? ForwardTarget.fromGroup({ groupId, title, avatar, memberCount }) : undefined;
  }
  if (FileTransferHelper.isHelperCid(conversationId, directory.myUid)) {
    // Another conversation than the chat with oneself, which has the same peer.
    const helper = ForwardTarget.fromPeer(directory.myUid, title, peer?.avatar ?? '');
    return { ...helper, key: conversationId, conversationId };
  }
  return peer && peer.id > 0 ? ForwardTarget.fromPeer(peer.id, title, peer.avatar) : undefined;
}

/** The chats of the home but one, in its order. */
export function recentChats(excludeConversationId?: string): ForwardTarget[] {
  return directory.conversations.flatMap((row) =>
    row.conversationId === excludeConversationId ? [] : (targetFromConversation(row) ?? []),
  );
}

/**
 * Everybody whom the user can write to: the chats of the home first, then friends and groups without one. The
 * friend or group of the excluded chat is still there.
 */
export function buildCatalog(excludeConversationId?: string): TargetCatalog {
  const targets = [
    ...recentChats(excludeConversationId),
    ...directory.friends.filter(({ id }) => id > 0).map(targetFromFriend),
    ...directory.groups.filter(({ groupId }) => groupId).map(targetFromGroup),
  ];
  const catalog = new Map<string, ForwardTarget>();
  for (const target of targets) if (!catalog.has(target.key)) catalog.set(target.key, target);
  return catalog;
}

function targetFromFriend({ id, displayName, avatar }: FriendUser): ForwardTarget {
  return ForwardTarget.fromPeer(id, displayName, avatar);
}

function targetFromGroup({ groupId, name, avatar, memberCount }: GroupInfo): ForwardTarget {
  return ForwardTarget.fromGroup({ groupId, title: name, avatar, memberCount });
}
