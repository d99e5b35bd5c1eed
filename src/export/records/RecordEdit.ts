/*
 * Holds the form's values while a record is edited and saves them as a changed copy. Input arrives
 * through change; save checks it, builds a new CourseRecord, replaces the stored one and hands the
 * copy to done. While isBusy is set a second save returns at once, and a session that changes
 * during the preparation stops the copy from being stored.
 */
import { errorText, longToastMs, PageState, type Toast } from '@/base';
import { sessionController, sessionEpoch } from '@/session';
import { persistThumbnail } from '../file/exportFiles';
import { obstacleIn, type RecordValues } from '../form/RecordForm';
import { digestOf } from './accessPassword';
import { CourseRecord } from './CourseRecord';
import { courseRecordStore } from './CourseRecordStore';

/** What the user changes about a record; its file stays as it is. */
export class RecordEdit extends PageState<{ values: RecordValues; isBusy: boolean }> {
  constructor(
    private readonly record: CourseRecord,
    private readonly toast: Toast,
    private readonly done: (changed: CourseRecord) => void,
  ) {
    const { title, remarks, isPublic, forbidForward: isLocked, listThumbUrl } = record;
    const thumbnail = listThumbUrl || undefined;
    // The password starts empty because the record keeps a digest, which can't be turned back into
    // text for the field.
    super({ values: { title, remarks, isPublic, password: '', isLocked, thumbnail }, isBusy: false });
  }

  change(change: Partial<RecordValues>): void {
    this.update({ values: { ...this.state.values, ...change } });
  }

  async save(): Promise<void> {
    const { values, isBusy } = this.state;
    if (isBusy) return;
    // Read before the first await, so the copy goes to the list of the user who pressed save.
    const uid = sessionController.myUid;
    const obstacle = obstacleIn(values, this.record.password !== '') ?? (uid > 0 ? undefined : '请先登录');
    if (obstacle) return this.toast(obstacle, longToastMs);
    this.update({ isBusy: true });
    const epoch = sessionEpoch();
    try {
      const changed = await this.changed(values);
      if (epoch !== sessionEpoch()) return;
      await courseRecordStore.replace(uid, changed);
      if (!this.isShown) return;
      this.toast('已保存', longToastMs);
      this.done(changed);
    } catch (error) {
      if (this.isShown) this.toast(`保存失败：${errorText(error)}`, longToastMs);
    } finally {
      // Runs after the early returns in the try block too, so the form can't stay busy.
      this.update({ isBusy: false });
    }
  }

  /**
   * A public record loses its password, a typed one is stored as a digest, and an empty field
   * keeps the digest of before. The title is copied into historyContent as well, because
   * historyMessage prefers the title found there when the chat is shared.
   */
  private async changed(values: RecordValues): Promise<CourseRecord> {
    const { record } = this;
    const { isPublic, isLocked: forbidForward } = values;
    const title = values.title.trim();
    const typed = values.password.trim();
    return new CourseRecord(record, {
      title,
      remarks: values.remarks.trim(),
      thumbnailPath: await persistThumbnail(values.thumbnail),
      isPublic,
      password: isPublic ? '' : typed ? await digestOf(typed) : record.password,
      forbidForward,
      historyContent: record.historyContent && { ...record.historyContent, title },
    });
  }
}
