import type { JsonMap } from '@/base';
import type { LocalFile } from '@/platform';
import { ChatMessage } from '@/service';
import { groupConversationId, privateConversationId } from '../conversationIds';
import type { PostTarget } from './Post';

interface Draft {
  fromUid: number;
  target: PostTarget;
  msgType: string;
  content: JsonMap;
  /** When it was written, unlike any other. */
  ms: number;
  file: LocalFile | undefined;
  index: number;
  givenId: string;
}

export function newMessage(draft: Draft): ChatMessage {
  const { fromUid, target, msgType, content, ms } = draft;
  const { peerUid = 0, groupId = '' } = target;
  const clientMsgId = draft.givenId || clientIdFor(draft);
  return new ChatMessage({
    msgId: clientMsgId,
    clientMsgId,
    fromUid,
    toUid: groupId ? 0 : peerUid,
    groupId,
    conversationId:
      target.conversationId || groupConversationId(groupId) || privateConversationId(fromUid, peerUid),
    msgType,
    content,
    chatType: groupId ? 'group' : 'private',
    status: 'sending',
    createdAt: new Date(ms).toISOString(),
  });
}

/** Pictures and videos that come from the device have ids of their own kind. */
function clientIdFor({ msgType, ms, file, index }: Draft): string {
  const kind = file && { image: 'img', video: 'vid' }[msgType];
  if (!kind) return `c_${ms}`;
  let hash = 0;
  for (const letter of file.id) hash = (hash * 31 + letter.charCodeAt(0)) & 0xffff;
  return `c_${kind}_${ms}000_${index}_${hash}`;
}
