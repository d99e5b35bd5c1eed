import type { JsonMap } from '@/base';

export interface SentMessage {
  /** The receiver: a user or a group. */
  toUid?: number;
  groupId?: string;
  conversationId?: string;
  clientMsgId?: string;
}

interface SentFile {
  url: string;
  path?: string | null;
  name?: string | null;
  size?: number | null;
}

interface SentPicture extends SentFile {
  width?: number;
  height?: number;
}

export type ImageMessage = SentMessage &
  SentPicture & { originUrl?: string; originPath?: string; originSize?: number };
export type VideoMessage = SentMessage & SentPicture & { duration: number; thumb?: string };
export type VoiceMessage = SentMessage & SentFile & { duration: number };
export type FileMessage = SentMessage & SentFile & { ext: string };

const ifText = (key: string, value: string | undefined) => (value ? { [key]: value } : {});
const ifPositive = (key: string, value: number | undefined) => (value && value > 0 ? { [key]: value } : {});

/** The receiver as most packets name it: both keys, the unused one null. */
export const receiver = ({ toUid, groupId }: SentMessage): JsonMap => ({
  to_uid: toUid ?? null,
  group_id: groupId ?? null,
});

/** The data of a "chat.send" packet. */
export function chatPacket(
  to: JsonMap,
  msgType: string,
  content: JsonMap,
  clientMsgId: string,
  conversationId?: string,
): JsonMap {
  return {
    ...to,
    ...ifText('conversation_id', conversationId),
    msg_type: msgType,
    content,
    client_msg_id: clientMsgId,
  };
}

const fileContent = ({ url, path = null, name = null, size = null }: SentFile) => ({ url, path, name, size });
const pixelSize = ({ width, height }: SentPicture) => ({
  ...ifPositive('width', width),
  ...ifPositive('height', height),
});

export function imageContent(image: ImageMessage): JsonMap {
  return {
    ...fileContent(image),
    ...pixelSize(image),
    ...ifText('origin_url', image.originUrl),
    ...ifText('origin_path', image.originPath),
    ...ifPositive('origin_size', image.originSize),
  };
}

export function videoContent(video: VideoMessage): JsonMap {
  return {
    ...fileContent(video),
    duration: video.duration,
    ...pixelSize(video),
    ...ifText('thumb', video.thumb),
  };
}

export function voiceContent(voice: VoiceMessage): JsonMap {
  return { ...fileContent(voice), duration: voice.duration };
}

export function documentContent(file: FileMessage): JsonMap {
  return { ...fileContent(file), ext: file.ext };
}
