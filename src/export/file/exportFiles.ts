import { cutText } from '@/base';
import { fileStore, type LocalFile, localFile, saveAsDownload } from '@/platform';
import { type ChatExportFormat, formats, type Thumbnail } from '../draft/ChatExportDraft';
import type { CourseRecord } from '../records/CourseRecord';

const folder = '/course_exports';
const thumbFolder = `${folder}/thumbs`;
export const fileIsMissing = '文件不存在，请重新导出';

/** A title as the name of a file. */
export function safeFileName(title: string): string {
  return cutText(title.replace(/[\\/:*?"<>|\s]+/g, '_') || 'chat_export', 48);
}

export async function keepExport(
  content: Blob,
  { title, format, ms }: { title: string; format: ChatExportFormat; ms: number },
): Promise<string> {
  const path = `${folder}/${safeFileName(title)}_${ms}.${formats[format].extension}`;
  await fileStore.put(path, content);
  return path;
}

/** Where a record finds its picture from now on; empty without one. A picture just picked is kept on the device. */
export async function persistThumbnail(thumbnail: Thumbnail | undefined): Promise<string> {
  if (!thumbnail || typeof thumbnail === 'string') return thumbnail?.trim() ?? '';
  const [, extension = 'jpg'] = /\.(png|webp|gif)$/i.exec(thumbnail.name) ?? [];
  const path = `${thumbFolder}/thumb_${Date.now()}.${extension.toLowerCase()}`;
  await fileStore.put(path, thumbnail.blob);
  return path;
}

/** A kept file by its path or "file:" address; none when it isn't there any more. */
export async function keptFile(address: string): Promise<LocalFile | undefined> {
  const path = address.trim().replace(/^file:\/\//, '');
  const content = await fileStore.get(path);
  return content && localFile(content, path.slice(path.lastIndexOf('/') + 1));
}

/** Fails when the device can't tell. */
export async function fileExists({ filePath }: Pick<CourseRecord, 'filePath'>): Promise<boolean> {
  return (await fileStore.find(filePath)) !== undefined;
}

/** The record's file under the record's name. */
export async function openFile(record: CourseRecord): Promise<LocalFile> {
  const content = await fileStore.find(record.filePath);
  if (!content) throw new Error(fileIsMissing);
  return localFile(content, record.fileName);
}

export async function deleteFile({ filePath }: Pick<CourseRecord, 'filePath'>): Promise<void> {
  await fileStore.remove(filePath);
}

/** Gives the name of the copy. The browser adds a number when there is one of that name already. */
export async function copyToDownloads(record: CourseRecord): Promise<string> {
  const { blob } = await openFile(record);
  const name = `${safeFileName(record.title)}.${formats[record.format].extension}`;
  saveAsDownload(localFile(blob, name));
  return `下载/${name}`;
}
