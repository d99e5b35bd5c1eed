import { FileTransferAvatar, VemoAvatar } from '@/ui';
import type { ForwardTarget } from './ForwardTarget';

export function TargetAvatar({ target, size }: { target: ForwardTarget; size: number }) {
  const { conversationId, title, avatar, isGroup } = target;
  // Only the file-transfer conversation is named by its id.
  if (conversationId) return <FileTransferAvatar size={size} />;
  return <VemoAvatar name={title} avatar={avatar} size={size} group={isGroup} />;
}
