import { ParleyEmojiCatalog } from '@/bubbles';
import { avatarOf, type ChatExportDraft, displayName } from '../draft/ChatExportDraft';
import { messageBody } from '../draft/messageBody';

/** A piece of a text. With a picture, that stands in place of the text where it can be had. */
export interface TextRun {
  text: string;
  picture?: string;
}

/** All that a drawn page says of a message. Pictures are media values. */
export type CaptureRow =
  | { kind: 'notice'; text: string }
  | {
      kind: 'message';
      isOwn: boolean;
      /** Stands over the bubble; empty for none. */
      name: string;
      avatar: string;
      /** In place of an avatar. */
      letter: string;
      body: { picture: string } | { runs: TextRun[] };
    };

export function captureRows(draft: ChatExportDraft): CaptureRow[] {
  const { messages, myUid, isGroup } = draft;
  if (messages.length === 0) return [{ kind: 'notice', text: '暂无消息' }];
  return messages.map((message) => {
    const text = messageBody(message, myUid);
    if (message.isSystem || message.isRecalled) return { kind: 'notice', text };
    const isOwn = message.fromUid === myUid;
    const name = displayName(draft, message.fromUid);
    const [letter = isOwn ? '我' : '对'] = name;
    return {
      kind: 'message',
      isOwn,
      name: isGroup && !isOwn ? name : '',
      avatar: avatarOf(draft, message.fromUid),
      letter,
      body: message.isImage ? { picture: message.mediaUrl } : { runs: runsOf(text) },
    };
  });
}

function runsOf(text: string): TextRun[] {
  return ParleyEmojiCatalog.splitText(text).map(({ text, emoji }) => ({ text, picture: emoji?.networkUrl }));
}

/** Every picture that the rows show, once. */
export function picturesOf(rows: readonly CaptureRow[]): string[] {
  const pictures = rows.flatMap((row) => {
    if (row.kind === 'notice') return [];
    const inBody = 'runs' in row.body ? row.body.runs.map(({ picture }) => picture) : [row.body.picture];
    return [row.avatar, ...inBody];
  });
  return [...new Set(pictures.filter((picture): picture is string => Boolean(picture)))];
}
