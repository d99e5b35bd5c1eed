/*
 * Carries out what the user picks for an exported record. The card calls act, which looks the
 * action up by name and shows an error as a snack bar; showMore lets the user choose first and
 * then takes the same path. Opening, editing, sharing and downloading wait for unlock, while
 * deleting waits for a confirmation.
 */
import { errorText } from '@/base';
import { nav } from '@/nav';
import {
  DownloadIcon,
  EditIcon,
  EyeIcon,
  ShareIcon,
  showVemoConfirmDialog,
  TrashIcon,
  VemoToast,
} from '@/ui';
import { copyToDownloads, fileExists } from '../file/exportFiles';
import { showChoices } from '../form/showChoices';
import { ChatExportFilePreviewPage } from './ChatExportFilePreviewPage';
import type { CourseRecord } from './CourseRecord';
import { CourseRecordEditPage } from './CourseRecordEditPage';
import type { ExportRecords } from './ExportRecords';
import { openShareSheet } from './shareRecord';
import { unlock } from './unlock';

/** What can be done with one record of the page. */
export const recordActions = {
  async open(record: CourseRecord, records: ExportRecords): Promise<void> {
    if (!(await unlock(record))) return;
    const { format, displayTitle: title, historyItems: items } = record;
    // A chat with items is shown from the record itself and needs no file. A history record
    // without items falls through to the file check.
    if (format === 'history' && items.length > 0) {
      await nav.open('chat-history', { title, items, showAvatars: true, showTimes: false });
    } else if (await fileExists(record)) {
      await nav.show('page', () => <ChatExportFilePreviewPage record={record} />);
    } else {
      // The record leaves the list only if the user agrees; otherwise it stays, though its file
      // wasn't found.
      const isSure = await showVemoConfirmDialog({
        title: '文件已丢失',
        message: '导出文件不存在，是否从列表中移除？',
        confirmLabel: '移除',
      });
      if (isSure) await records.forget(record);
    }
  },

  async edit(record: CourseRecord): Promise<void> {
    if (await unlock(record)) await nav.show('page', () => <CourseRecordEditPage record={record} />);
  },

  async share(record: CourseRecord): Promise<void> {
    if (await unlock(record)) await openShareSheet(record);
  },

  async download(record: CourseRecord): Promise<void> {
    if (await unlock(record)) VemoToast.showSnackBar(`已保存：${await copyToDownloads(record)}`);
  },

  async delete(record: CourseRecord, records: ExportRecords): Promise<void> {
    if (await isSureToDelete(`确定删除「${record.title}」？`)) await records.delete(record.id);
  },
};

/**
 * Taken from the object's keys, so a method added there is at once accepted by act. The menu in
 * showMore needs an entry of its own.
 */
type RecordAction = keyof typeof recordActions;

/** Never fails: what goes wrong is told. */
export async function act(action: RecordAction, record: CourseRecord, records: ExportRecords): Promise<void> {
  try {
    // The await keeps a rejected action inside this try; without it the promise would fail unseen
    // by the catch.
    await recordActions[action](record, records);
  } catch (error) {
    VemoToast.showSnackBar(errorText(error));
  }
}

export async function showMore(record: CourseRecord, records: ExportRecords): Promise<void> {
  // For a history record the download entry becomes false instead of an object.
  const action = await showChoices<RecordAction>('更多', [
    { value: 'open', label: '打开', icon: EyeIcon },
    { value: 'edit', label: '编辑', icon: EditIcon },
    { value: 'share', label: '分享', icon: ShareIcon },
    record.format !== 'history' && { value: 'download', label: '下载到本地', icon: DownloadIcon },
    { value: 'delete', label: '删除', icon: TrashIcon, isRed: true },
  ]);
  if (action) await act(action, record, records);
}

/**
 * Only asks. The caller does the deleting once the answer is true.
 */
export function isSureToDelete(message: string): Promise<boolean> {
  return showVemoConfirmDialog({
    title: '删除导出记录',
    message,
    confirmLabel: '删除',
    confirmColor: 'var(--vemo-badge)',
  });
}
