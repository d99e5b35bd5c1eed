import { debugLog, decodeJson, encodeJson, listOf, requiredMap, Store } from '@/base';
import { type FileStore, fileStore } from '@/platform';
import { onSessionEnd } from '@/session';
import { CourseRecord } from './CourseRecord';

type Records = readonly CourseRecord[];

const keyOf = (uid: number) => `course_records_v1_${uid}`;

/**
 * The exports that each user keeps on the device, newest first. The lists stand among the files and not among the
 * preferences, which are all read before the app shows anything: a record holds a whole chat.
 */
export class CourseRecordStore extends Store<{ records: Records }> {
  private loadedUid: number | undefined;
  /** Whose records were asked for last. */
  private wantedUid: number | undefined;
  private lastChange: Promise<unknown> = Promise.resolve();

  constructor(private readonly files: FileStore) {
    super({ records: [] });
  }

  async ensureLoaded(uid: number): Promise<void> {
    if (uid !== this.loadedUid) await this.reload(uid);
  }

  /** Fails when the device can't read the list; the one in memory stays then. */
  async reload(uid: number): Promise<void> {
    this.wantedUid = uid;
    const records = await this.inTurn(() => this.read(uid));
    if (this.wantedUid !== uid) return;
    this.loadedUid = uid;
    this.update({ records });
  }

  add(uid: number, record: CourseRecord): Promise<void> {
    return this.change(uid, (records) => [record, ...records.filter(({ id }) => id !== record.id)]);
  }

  /** Adds the record when it isn't there. */
  replace(uid: number, record: CourseRecord): Promise<void> {
    return this.change(uid, (records) =>
      records.some(({ id }) => id === record.id)
        ? records.map((one) => (one.id === record.id ? record : one))
        : [record, ...records],
    );
  }

  /** With their files. */
  async remove(uid: number, ...ids: string[]): Promise<void> {
    let removed: Records = [];
    await this.change(uid, (records) => {
      removed = records.filter(({ id }) => ids.includes(id));
      return records.filter((record) => !removed.includes(record));
    });
    await this.files
      .remove(...removed.map(({ filePath }) => filePath))
      .catch((error) => debugLog('[export]', 'a file stays behind:', error));
  }

  /** Drops the records whose file is gone for certain. */
  async purgeMissingFiles(uid: number): Promise<void> {
    const missing = new Set<string>();
    for (const { id, filePath } of await this.inTurn(() => this.read(uid)))
      if (!(await this.files.find(filePath))) missing.add(id);
    if (missing.size > 0) await this.change(uid, (records) => records.filter(({ id }) => !missing.has(id)));
  }

  resetSession(): void {
    this.loadedUid = undefined;
    this.wantedUid = undefined;
    this.update({ records: [] });
  }

  /** Starts from what the device has, since another tab may have changed it. */
  private change(uid: number, edit: (records: Records) => Records): Promise<void> {
    return this.inTurn(async () => {
      if (uid < 1) return;
      const records = edit(await this.read(uid));
      await this.write(uid, records);
      if (uid === this.loadedUid) this.update({ records });
    });
  }

  private inTurn<T>(work: () => Promise<T>): Promise<T> {
    const turn = this.lastChange.then(work);
    this.lastChange = turn.catch(() => {});
    return turn;
  }

  private async read(uid: number): Promise<Records> {
    const content = uid > 0 ? await this.files.find(keyOf(uid)) : undefined;
    const text = await content?.text();
    if (!text) return [];
    const records = listOf(decodeJson(text))
      .map((record) => CourseRecord.fromJson(requiredMap(record)))
      .filter(({ id, filePath }) => id && filePath);
    const { digestOf, isDigest } = await import('./accessPassword');
    if (records.every(({ password }) => !password || isDigest(password))) return records;
    // Passwords as they were typed must not stay on the device.
    const sealed: CourseRecord[] = [];
    for (const record of records) {
      const { password } = record;
      const isTyped = password && !isDigest(password);
      sealed.push(isTyped ? new CourseRecord(record, { password: await digestOf(password) }) : record);
    }
    await this.write(uid, sealed);
    return sealed;
  }

  private write(uid: number, records: Records): Promise<void> {
    const text = encodeJson(records.map((record) => record.toJson()));
    return this.files.put(keyOf(uid), new Blob([text], { type: 'application/json' }));
  }
}

export const courseRecordStore = new CourseRecordStore(fileStore);

onSessionEnd(() => courseRecordStore.resetSession());
