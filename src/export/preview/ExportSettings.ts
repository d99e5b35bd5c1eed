/*
 * Holds the choices made before an export, then makes the file and stores its record. The
 * constructor fills the form from the draft, complete writes the checked values back into it, and
 * makeRecord exports from that draft. A record reaches the page only after it has been stored
 * under the user who started the export.
 */
import { errorText, longToastMs, PageState, type Toast } from '@/base';
import { MediaUrl } from '@/service';
import { sessionController, sessionEpoch } from '@/session';
import { createRecord } from '../ChatExportService';
import type { ChatExportDraft } from '../draft/ChatExportDraft';
import { deleteFile } from '../file/exportFiles';
import { obstacleIn, type RecordValues } from '../form/RecordForm';
import type { CourseRecord } from '../records/CourseRecord';
import { courseRecordStore } from '../records/CourseRecordStore';

interface SettingsState {
  values: RecordValues;
  syncEssence: boolean;
  isBusy: boolean;
}

/** The last page before an export: what the user says about it, and the export itself. */
export class ExportSettings extends PageState<SettingsState> {
  /** The addresses of the pictures among the messages, each once. */
  readonly pictures: readonly string[];

  constructor(
    private readonly draft: ChatExportDraft,
    private readonly toast: Toast,
    private readonly done: (record: CourseRecord) => void,
  ) {
    const { title, remarks, isPublic, password = '', forbidShare: isLocked, syncEssence } = draft;
    const urls = draft.messages.map((message) => (message.isImage ? MediaUrl.resolve(message.mediaUrl) : ''));
    // The set keeps the order of first appearance, so pictures[0] is the earliest picture in the
    // chat.
    const pictures = [...new Set(urls.filter(Boolean))];
    // A thumbnail chosen earlier stays. The default goes into the draft as well, since complete
    // doesn't copy the thumbnail.
    draft.thumbnail ??= pictures[0];
    const values = { title, remarks, isPublic, password, isLocked, thumbnail: draft.thumbnail };
    super({ values, syncEssence, isBusy: false });
    this.pictures = pictures;
  }

  change(change: Partial<RecordValues>): void {
    // The test is for the key and not the value, so a thumbnail cleared to undefined reaches the
    // draft too.
    if ('thumbnail' in change) this.draft.thumbnail = change.thumbnail;
    this.update({ values: { ...this.state.values, ...change } });
  }

  setSyncEssence(syncEssence: boolean): void {
    this.update({ syncEssence });
  }

  async complete(): Promise<void> {
    const { values, syncEssence, isBusy } = this.state;
    // A second call during an export would otherwise make a second file.
    if (isBusy) return;
    const obstacle = obstacleIn(values);
    if (obstacle) return this.toast(obstacle, longToastMs);
    this.update({ isBusy: true });
    const { title, remarks, isPublic, password, isLocked } = values;
    Object.assign(this.draft, {
      title: title.trim(),
      remarks: remarks.trim(),
      isPublic,
      password: isPublic ? undefined : password.trim(),
      syncEssence,
      forbidShare: isLocked,
    } satisfies Partial<ChatExportDraft>);
    try {
      const record = await this.makeRecord();
      // The record is in the store by now; a page that is no longer shown just isn't closed again.
      if (record && this.isShown) this.done(record);
    } catch (error) {
      if (this.isShown) this.toast(`导出失败：${errorText(error)}`, longToastMs);
    }
    this.update({ isBusy: false });
  }

  private async makeRecord(): Promise<CourseRecord | undefined> {
    // Both are taken before the long wait, because the user may switch accounts during it.
    const epoch = sessionEpoch();
    const uid = sessionController.myUid;
    const record = await createRecord(this.draft);
    if (!record) return undefined;
    try {
      if (epoch !== sessionEpoch()) throw new Error('账号已切换');
      await courseRecordStore.add(uid, record);
      return record;
    } catch (error) {
      // Without a stored record nothing would lead to the file. A failure to delete is swallowed
      // so that the first error is the one reported.
      await deleteFile(record).catch(() => {});
      throw error;
    }
  }
}
