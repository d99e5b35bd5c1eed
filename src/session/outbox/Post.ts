import { isMap, type JsonMap, type JsonValue, textOf } from '@/base';
import type { LocalFile } from '@/platform';
import { ChatMessage } from '@/service';
import { FileTransferHelper } from '../fileTransfer';

/** Whom a message goes to. */
export interface PostTarget {
  readonly peerUid?: number;
  readonly groupId?: string;
  /** Given for the file-transfer conversation only. */
  readonly conversationId?: string;
}

/**
 * What a message carries of the device. `main` is what it is about. A picture may have its `origin` beside the smaller
 * one that everybody loads, a video its `thumb`. `preview` is a small picture for the sender's own row meanwhile.
 */
export type FileRole = 'main' | 'origin' | 'thumb' | 'preview';
export type PostFiles = Partial<Record<FileRole, LocalFile>>;

/** Why somebody may not write to a target: silenced in a group, or no friend of the other side. */
export type Obstacle = 'muted' | 'stranger';

export const obstacleTexts: Record<Obstacle, string> = {
  muted: '你已被禁言，无法发送消息',
  stranger: '对方开启了朋友验证，请先发送朋友验证请求',
};

export interface PostOptions {
  /** One of many pictures: they are made smaller than a single one. */
  isBatch?: boolean;
  /** Its place among those that are sent together, from 0 on. */
  index?: number;
  /** Sends by a request rather than over the link. When the service refuses it, the row disappears. */
  isRequest?: boolean;
  /**
   * For work that goes on after a reload: posting again under the same id sends nothing twice. It begins with "c_",
   * and is the user's only one of its kind in the target's chat.
   */
  clientMsgId?: string;
}

/** What became of a message: the one that the service stored, or why there is none, for the user. */
export interface Outcome {
  message?: ChatMessage;
  error?: string;
  /** Its user has deleted it. To post it again under its id would give the recalled one. */
  isWithdrawn?: boolean;
}

export interface Posted {
  /** Empty when nothing was sent. */
  clientMsgId: string;
  /** Never fails. It may take until the network is back, and is forgotten with the page. */
  outcome: Promise<Outcome>;
}

/** A message that the service hasn't confirmed, as the device keeps it. */
export interface Post {
  readonly message: ChatMessage;
  /** The names of the files that the message still needs; their contents are kept apart. */
  readonly files: Partial<Record<FileRole, string>>;
  /** One of many pictures: they are made smaller than a single one. */
  readonly isBatch: boolean;
  /** Goes by a request that gives the stored message. When the service refuses it, the row disappears. */
  readonly isRequest: boolean;
}

/** What brings a message on. Its files go first; then the link takes it, or a request where its sender wants that. */
export function nextStepOf({ files, isRequest }: Post): 'upload' | 'request' | 'link' {
  if (Object.keys(files).length > 0) return 'upload';
  return isRequest ? 'request' : 'link';
}

export function encodePost({ message, files, isBatch, isRequest }: Post): JsonMap {
  return { message: message.toJson(), files, is_batch: isBatch, is_request: isRequest };
}

export function decodePost(stored: JsonValue | undefined): Post | undefined {
  if (!isMap(stored) || !isMap(stored.message)) return undefined;
  const names = isMap(stored.files) ? Object.entries(stored.files) : [];
  return {
    message: ChatMessage.fromJson(stored.message),
    files: Object.fromEntries(names.map(([role, name]) => [role, textOf(name)])),
    isBatch: stored.is_batch === true,
    isRequest: stored.is_request === true,
  };
}

/** The data of the "chat.send" packet that carries a message. */
export function packetOf(message: ChatMessage): JsonMap {
  const { msgType, content, clientMsgId, groupId, toUid, conversationId, fromUid } = message;
  const isText = msgType === 'text';
  const to = groupId
    ? { ...(!isText && { to_uid: null }), group_id: groupId }
    : { to_uid: toUid, ...(!isText && { group_id: null }) };
  const isNamed = FileTransferHelper.isHelperCid(conversationId, fromUid);
  return {
    ...to,
    ...(isNamed && { conversation_id: conversationId }),
    msg_type: msgType,
    content,
    client_msg_id: clientMsgId,
  };
}
