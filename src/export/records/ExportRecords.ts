/*
 * Keeps the keyword and the marked ids for the list of exports and passes loading and deleting on
 * to the store. It holds no records itself: the page hands them to listed, which filters them. The
 * user id is asked for at each operation, so it is the current one.
 */
import { debugLog, longToastMs, PageState, type Toast } from '@/base';
import { sessionController } from '@/session';
import type { CourseRecord } from './CourseRecord';
import type { CourseRecordStore } from './CourseRecordStore';

interface RecordsState {
  keyword: string;
  /** The ids that are marked, seen or not; null while nothing is being marked. */
  selected: readonly string[] | null;
}

/** The page of the user's exports: which of them are listed and marked. */
export class ExportRecords extends PageState<RecordsState> {
  constructor(
    readonly store: CourseRecordStore,
    private readonly toast: Toast,
    private readonly uid = () => sessionController.myUid,
  ) {
    super({ keyword: '', selected: null });
  }

  override enter(): void {
    super.enter();
    // Asked once, so that loading and purging concern the same user. A failure of either is only
    // logged.
    const uid = this.uid();
    this.store
      .ensureLoaded(uid)
      .then(() => this.store.purgeMissingFiles(uid))
      .catch((error) => debugLog('[export]', 'the records are not to be read:', error));
  }

  listed(records: readonly CourseRecord[]): readonly CourseRecord[] {
    // Case and outer spaces don't matter, and a blank keyword lists everything.
    const keyword = this.state.keyword.trim().toLowerCase();
    return records.filter(({ title, remarks, displayTitle }) =>
      [title, remarks, displayTitle].some((text) => text.toLowerCase().includes(keyword)),
    );
  }

  search(keyword: string): void {
    this.update({ keyword });
  }

  refresh(): Promise<void> {
    return this.store.reload(this.uid());
  }

  toggleManaging(): void {
    // An empty list means that marking is on with nothing marked yet; it is truthy, so the next
    // call ends the mode.
    this.update({ selected: this.state.selected ? null : [] });
  }

  toggle({ id }: CourseRecord): void {
    const { selected } = this.state;
    if (!selected) return;
    this.update({
      selected: selected.includes(id) ? selected.filter((one) => one !== id) : [...selected, id],
    });
  }

  async deleteSelected(): Promise<void> {
    await this.delete(...(this.state.selected ?? []));
    // Runs only after the deletion succeeded; an error leaves the marks in place.
    this.update({ selected: null });
  }

  async delete(...ids: string[]): Promise<void> {
    await this.store.remove(this.uid(), ...ids);
    if (this.isShown) this.toast('已删除', longToastMs);
  }

  /** For a record whose file has gone already. */
  forget({ id }: CourseRecord): Promise<void> {
    // The store logs a failed file removal without throwing, so the missing file is no obstacle.
    // Unlike delete, this shows no message.
    return this.store.remove(this.uid(), id);
  }
}
