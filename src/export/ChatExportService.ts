import { encodeJson } from '@/base';
import { buildHistoryContent } from './draft/buildHistoryContent';
import { type ChatExportDraft, formats } from './draft/ChatExportDraft';
import { keepExport, persistThumbnail } from './file/exportFiles';
import { capturePages } from './pages/capturePages';
import { digestOf } from './records/accessPassword';
import { CourseRecord } from './records/CourseRecord';

/**
 * Writes the draft's file and makes its record, which the caller has to keep. None when the user went back while
 * the file was being made.
 */
export async function createRecord(draft: ChatExportDraft): Promise<CourseRecord | undefined> {
  const { format, isPublic, password = '' } = draft;
  const historyContent = buildHistoryContent(draft);
  const isHistory = format === 'history';
  if (isHistory && historyContent.items.length === 0) throw new Error('没有可导出的消息');

  const pages = isHistory ? undefined : await capturePages(draft);
  if (!isHistory && !pages) return undefined;

  // The file comes last, so that nothing of it stays behind when another step fails.
  const thumbnailPath = await persistThumbnail(draft.thumbnail);
  const digest = isPublic ? '' : await digestOf(password);
  const ms = Date.now();
  const { title } = historyContent;
  const content = pages ?? historyFile(draft, historyContent, thumbnailPath, ms);
  return new CourseRecord({
    id: `cr_${ms}`,
    title,
    remarks: draft.remarks.trim(),
    filePath: await keepExport(content, { title, format, ms }),
    format,
    createdAtMs: ms,
    fileSizeBytes: content.size,
    historyContent,
    thumbnailPath,
    isPublic,
    password: digest,
    forbidForward: draft.forbidShare,
  });
}

function historyFile(
  { remarks, conversationTitle }: ChatExportDraft,
  history: ReturnType<typeof buildHistoryContent>,
  thumbnail: string,
  ms: number,
): Blob {
  const text = encodeJson({
    title: history.title,
    remarks: remarks.trim(),
    conversation_title: conversationTitle,
    history,
    created_at_ms: ms,
    selected_count: history.items.length,
    ...(thumbnail && { thumbnail }),
  });
  return new Blob([text], { type: formats.history.type });
}
