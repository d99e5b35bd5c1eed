import { intOf, isMap, type JsonMap, listOf, textOf } from '@/base';
import { ChatMessage } from '@/service';
import type { PostTarget } from '@/session';

/** One message of a set that many are to get. */
export interface MassSendItem {
  readonly id: string;
  readonly msgType: string;
  readonly content: JsonMap;
  readonly preview: string;
  /** Of a file that the service doesn't have yet. The device keeps it under `fileKey`. */
  readonly fileName?: string;
}

export const MassSendItem = {
  previewOf(msgType: string, content: JsonMap): string {
    return new ChatMessage({ msgType, content }).previewText;
  },
};

export interface MassSendTarget extends Pick<PostTarget, 'peerUid' | 'groupId'> {
  readonly name: string;
}

/** A message that didn't arrive. */
export interface Failure {
  /** As in `todo`. */
  readonly at: number;
  readonly error: string;
}

/** One set of messages, and who was to get it. */
export interface MassSendRecord {
  readonly id: string;
  readonly createdAt: string;
  readonly items: readonly MassSendItem[];
  readonly targets: readonly MassSendTarget[];
  /**
   * What is still to be sent, in its order; none once that is done. The first target's messages have the numbers from 0
   * on, and those of the second follow.
   */
  readonly todo?: readonly number[];
  readonly failures: readonly Failure[];
}

const longestPreview = 100;

export function everything({ items, targets }: Pick<MassSendRecord, 'items' | 'targets'>): number[] {
  return Array.from({ length: items.length * targets.length }, (_, at) => at);
}

/** Where the device keeps the file of a message that isn't uploaded. */
export const fileKey = (uid: number, record: Pick<MassSendRecord, 'id'>, item: Pick<MassSendItem, 'id'>) =>
  `masssend/${uid}/${record.id}/${item.id}`;

export function encodeRecord({ id, createdAt, items, targets, todo, failures }: MassSendRecord): JsonMap {
  const preview = items.map((item) => item.preview).join(' ');
  return {
    id,
    created_at: createdAt,
    preview: preview.slice(0, longestPreview),
    items: items.map(({ id, msgType, content, preview, fileName }) => ({
      id,
      msg_type: msgType,
      content,
      preview,
      file_name: fileName,
    })),
    targets: targets.map(({ peerUid, groupId, name }) => ({ peer_uid: peerUid, group_id: groupId, name })),
    todo: todo && [...todo],
    failures: encodeFailures(failures),
  };
}

/** None when the record is damaged. */
export function decodeRecord(stored: JsonMap): MassSendRecord | undefined {
  const { id, created_at, items, targets, todo, failures } = stored;
  if (!textOf(id) || !Array.isArray(items) || !Array.isArray(targets)) return undefined;
  return {
    id: textOf(id),
    createdAt: textOf(created_at),
    items: items.filter(isMap).map((item) => ({
      id: textOf(item.id),
      msgType: textOf(item.msg_type),
      content: isMap(item.content) ? item.content : {},
      preview: textOf(item.preview),
      fileName: textOf(item.file_name) || undefined,
    })),
    targets: targets.filter(isMap).map((target) => ({
      peerUid: intOf(target.peer_uid) || undefined,
      groupId: textOf(target.group_id) || undefined,
      name: textOf(target.name),
    })),
    todo: Array.isArray(todo) ? todo.map((at) => intOf(at)) : undefined,
    failures: decodeFailures(failures),
  };
}

export const encodeFailures = (failures: readonly Failure[]): JsonMap[] =>
  failures.map((failure) => ({ ...failure }));

export function decodeFailures(stored: unknown): Failure[] {
  const failures = Array.isArray(stored) ? listOf(stored) : [];
  return failures.filter(isMap).map(({ at, error }) => ({ at: intOf(at), error: textOf(error) }));
}
